let openField: HTMLInputElement | null = null;

/** Lets the user choose files; gives none when they cancel. The field is in the page at once, where add-ons may fill it. */
export function chooseFiles(accept: string, multiple = false): Promise<File[]> {
  openField?.remove();
  const field = Object.assign(document.createElement("input"), { type: "file", accept, multiple });
  openField = field;
  field.style.display = "none";
  document.body.append(field);
  return new Promise((resolve) => {
    const finish = () => {
      field.remove();
      resolve([...(field.files ?? [])]);
    };
    field.addEventListener("change", finish);
    field.addEventListener("cancel", finish);
    field.click();
  });
}
