const titles = {
  "CD_from_files.htm": "Your first audio CD",
  "Jukebox_disc.htm": "Hours of music on one disc",
  "Convert_to_mp3.htm": "From a CD to music files",
  "Exact_copy1.htm": "Copying a disc with one drive",
  "Exact_copy2.htm": "Copying a disc with two drives",
  "Save_image.htm": "Keeping a disc as a file",
  "Burn_image.htm": "From an image to a disc",
  "Archive.htm": "Your first backup",
};
const words = { next: "Next: " };
