import "./page.js";

const host = window.pqHost;
const find = (id) => document.getElementById(id);
const { text } = await host.getRequest();

find("text").textContent = text;
find("allow").addEventListener("click", () => host.answer(true));
find("deny").addEventListener("click", () => host.answer(false));
// A key meant for the project must not allow it by chance.
find("deny").focus();
