interface OpenFrame {
  name: string;
  close(): void;
}

const openFrames: OpenFrame[] = [];

function enterHistory(name: string): void {
  if (history.state === name) history.replaceState(name, name);
  else history.pushState(name, name);
}

// One listener for all: a frame's own listener would see itself on top as soon as the one above it has closed.
if (typeof window !== "undefined") {
  window.addEventListener("popstate", () => {
    const frame = openFrames.at(-1);
    if (!frame) return;
    frame.close();
    // It may have gone back to its first screen, or take no answer yet: the next step back is for it, too.
    setTimeout(() => {
      if (openFrames.at(-1) === frame) enterHistory(frame.name);
    });
  });
}

/** Gives the dialog an entry in the page's history; a step back in it closes the topmost dialog. */
export function openFrame(id: string, close: () => void): () => void {
  const frame = { name: `modal-${id}`, close };
  enterHistory(frame.name);
  openFrames.push(frame);
  return () => {
    openFrames.splice(openFrames.indexOf(frame), 1);
  };
}
