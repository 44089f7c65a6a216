/**
 * Runs the page of a save dialog, which lists folders, creates new ones and takes a file name. It
 * reaches the disk only through calls to `host`. `folder` is the last folder that could be listed;
 * new folders and the chosen name are sent together with it. On submit the host either answers for
 * the page or sends back a folder to open or a problem to show, while Cancel and Escape answer
 * null.
 */
const host = window.pqHost;
const { direction, folder: firstFolder, fileName, fileType, texts } = host.box;
const find = (id) => document.getElementById(id);

document.documentElement.dir = direction;
let folder = firstFolder;

async function show(path) {
  find("problem").hidden = true;
  try {
    const listing = await host.listFolder(path);
    // Changes only once the listing has arrived, so an unreadable folder leaves the former one in
    // force.
    folder = listing.path;
    // The mark keeps the slashes of a path in place although the line is cut at its start.
    find("folder").textContent = `\u200e${folder}`;
    find("folder").title = folder;
    find("up").disabled = listing.parent === null;
    // Assigned rather than added as a listener, so that each listing replaces the handler of the
    // one before.
    find("up").onclick = () => show(listing.parent);
    find("entries").replaceChildren(...listing.entries.map(entryOf));
    if (listing.entries.length === 0) find("entries").append(emptyLine());
  } catch {
    complain(texts.unreadable);
  }
}

function entryOf({ name, path, isFolder }) {
  const row = document.createElement("li");
  const button = document.createElement("button");
  button.type = "button";
  button.textContent = name;
  button.className = isFolder ? "folder" : "file";
  button.addEventListener("click", () => {
    if (isFolder) show(path);
    else find("name").value = name;
  });
  row.append(button);
  return row;
}

function emptyLine() {
  const line = document.createElement("p");
  line.className = "dim";
  line.textContent = texts.empty;
  return line;
}

function complain(message) {
  find("problem").textContent = message;
  find("problem").hidden = false;
}

find("name-label").textContent = texts.name;
find("new-folder").textContent = texts["new-folder"];
find("folder-name").placeholder = texts["folder-name"];
find("create").textContent = texts.create;
find("cancel").textContent = texts.cancel;
find("ok").textContent = texts.save;
find("type").textContent = fileType ? `${fileType.name} (.${fileType.extension})` : "";
find("name").value = fileName;
find("name").focus();
// Selects the name without its ending, ready to be typed over: of `game.v2.txt`, the first seven
// characters.
find("name").setSelectionRange(0, fileName.includes(".") ? fileName.lastIndexOf(".") : fileName.length);

find("cancel").addEventListener("click", () => host.answer(null));
find("new-folder").addEventListener("click", () => {
  find("creation").hidden = !find("creation").hidden;
  find("folder-name").focus();
});
const createFolder = async () => {
  try {
    // `show` reports an unreadable folder itself and does not throw, so the message shown below is
    // about creating the folder.
    await show(await host.createFolder(folder, find("folder-name").value));
    find("folder-name").value = "";
    find("creation").hidden = true;
    find("name").focus();
  } catch (error) {
    complain(error.message);
  }
};
find("create").addEventListener("click", createFolder);
find("folder-name").addEventListener("keydown", (event) => {
  // Enter can also confirm a word that is being put together; that must not create a folder.
  if (event.key !== "Enter" || event.isComposing) return;
  event.preventDefault();
  createFolder();
});

document.querySelector("form").addEventListener("submit", async (event) => {
  event.preventDefault();
  if (find("name").value.trim() === "") return;
  // Null leaves the page as it is: the host has answered already, or the user did not want to
  // replace a file.
  const answer = await host.choose(folder, find("name").value);
  if (answer?.folder) {
    find("name").value = "";
    show(answer.folder);
  } else if (answer?.problem) complain(answer.problem);
});
window.addEventListener("keydown", (event) => {
  // While a word is being put together, it closes the list of suggestions.
  if (event.key !== "Escape" || event.isComposing) return;
  // Escape first closes the row for a new folder, and only the next one cancels the dialog.
  if (find("creation").hidden) return host.answer(null);
  find("creation").hidden = true;
  find("name").focus();
});

await show(folder);
