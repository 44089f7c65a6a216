// Fills in the texts of a small page: elements say with `data-text` which one they show.

const host = window.pqHost;
const texts = await host.getStrings();

/** A text of the page, with its placeholders filled in. */
export function text(id, values = {}) {
  return (texts[id] ?? id).replace(/\{(\w+)\}/g, (all, name) => values[name] ?? all);
}

export function showTexts(values = {}) {
  for (const element of document.querySelectorAll("[data-text]")) {
    element.textContent = text(element.dataset.text, values);
  }
  document.documentElement.lang = host.locale;
  document.documentElement.dir = /^(ar|ckb|fa|he|ur)\b/.test(host.locale) ? "rtl" : "ltr";
}

showTexts();
