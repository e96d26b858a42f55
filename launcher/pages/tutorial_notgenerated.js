// Setup makes "tutorial.js" of this, with only those pages that are installed.
// [topic array]
    const myArray = [];
    myArray[0] = "CD_from_files.htm"
    myArray[1] = "Jukebox_disc.htm"
    myArray[2] = "Convert_to_mp3.htm"
    myArray[3] = "Exact_copy1.htm"
    myArray[4] = "Exact_copy2.htm"
    myArray[5] = "Save_image.htm"
    myArray[6] = "Burn_image.htm"
    myArray[7] = "Archive.htm"
// [end topic array]

// The titles stand in titles.js, which each language has for itself.
function linkTo(page) {
  const link = document.createElement("a");
  link.href = page;
  link.textContent = titles[page];
  return link;
}

function showAll() {
  const list = document.getElementById("tutorials");
  for (const page of myArray) list.appendChild(document.createElement("li")).append(linkTo(page));
}

function showNext() {
  const shown = location.pathname.split("/").pop();
  const next = myArray[myArray.indexOf(shown) + 1];
  if (next) document.querySelector(".back").prepend(words.next, linkTo(next), " · ");
}
