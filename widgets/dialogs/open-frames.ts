interface OpenFrame {
  close(): void;
}

const openFrames: OpenFrame[] = [];

// One listener for all: a frame's own listener would see itself on top as soon as the one above it has closed.
if (typeof window !== "undefined") {
  window.addEventListener("popstate", () => openFrames.at(-1)?.close());
}

/** Gives the dialog an entry in the page's history; a step back in it closes the topmost dialog. */
export function openFrame(id: string, close: () => void): () => void {
  const name = `modal-${id}`;
  if (history.state === name) history.replaceState(name, name);
  else history.pushState(name, name);
  const frame = { close };
  openFrames.push(frame);
  return () => {
    openFrames.splice(openFrames.indexOf(frame), 1);
  };
}
