const findInput = () => document.querySelector<HTMLInputElement>(".blocklyHtmlInput:focus");

/**
 * Blocks are about to be drawn anew, which may close the text that the user is typing. Gives what lets him go on where he was,
 * once `open` has opened that text on the new block. Places count from the end, where the same words stand.
 */
export function keepTyping(open: () => void): () => void {
  const input = findInput();
  if (!input) return () => {};
  const [start, end] = [input.selectionStart!, input.selectionEnd!].map((place) => input.value.length - place);
  return () => {
    // The palette alone leaves it open.
    if (findInput() === input) return;
    open();
    const next = findInput();
    next?.setSelectionRange(next.value.length - start, next.value.length - end);
  };
}
