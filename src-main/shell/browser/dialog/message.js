/**
 * Fills a message box with the values from its host and answers with the index of the clicked
 * button, or with `cancelId` on Escape.
 */
const { kind, message, detail, buttons, defaultId, cancelId, direction } = window.pqHost.box;
const find = (id) => document.getElementById(id);

document.documentElement.dir = direction;
find("icon").textContent = { info: "i", question: "?", warning: "!", error: "!" }[kind];
find("icon").className = kind;
find("message").textContent = message;
find("detail").textContent = detail ?? "";
find("detail").hidden = !detail;

// The index is both the answer and part of the id: with `defaultId` 1, the second button is
// `button-1`, looks like the main one and gets the focus below.
buttons.forEach((label, index) => {
  const button = document.createElement("button");
  button.id = `button-${index}`;
  button.textContent = label;
  button.className = index === defaultId ? "main" : "";
  button.addEventListener("click", () => window.pqHost.answer(index));
  find("buttons").append(button);
});
find(`button-${defaultId}`).focus();

window.addEventListener("keydown", (event) => {
  if (event.key === "Escape") window.pqHost.answer(cancelId);
});
