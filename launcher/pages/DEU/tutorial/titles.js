const titles = {
  "CD_from_files.htm": "Ihre erste Audio-CD",
  "Jukebox_disc.htm": "Stundenlang Musik auf einer Disc",
  "Convert_to_mp3.htm": "Von der CD zu Musikdateien",
  "Exact_copy1.htm": "Eine Disc mit einem Laufwerk kopieren",
  "Exact_copy2.htm": "Eine Disc mit zwei Laufwerken kopieren",
  "Save_image.htm": "Eine Disc als Datei aufheben",
  "Burn_image.htm": "Vom Abbild zur Disc",
  "Archive.htm": "Ihre erste Sicherung",
};
const words = { next: "Weiter: " };
