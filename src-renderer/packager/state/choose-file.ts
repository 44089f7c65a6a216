/** Opens the system's file chooser. `onChoose` gets null when the user empties the choice. */
export function chooseFile(types: readonly string[], onChoose: (file: File | null) => void): void {
  const input = document.createElement("input");
  input.type = "file";
  input.accept = types.join(",");
  input.addEventListener("change", () => onChoose(input.files?.[0] ?? null));
  input.style.display = "none";
  document.body.append(input);
  input.click();
  input.remove();
}
