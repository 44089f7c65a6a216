import scope from "paper/dist/paper-core.js";

/** The vector library's one scope. Types such as `paper.Path` are global; import this for values only. */
export default scope;

// Scripts in the page find it under its own name.
(globalThis as { paper?: unknown }).paper = scope;
