import { expect, test } from "vitest";
import { className, compileStyleModule } from "./style-modules.ts";

const FILE = "zorbel-gui/src/components/modal/modal.module.css";

test("names consist of stem, local name and five letters or digits that depend on the whole path", () => {
  expect(className(FILE, "header-item")).toMatch(/^modal_header-item_[A-Za-z0-9]{5}$/);
  expect(className(FILE, "header-item")).not.toBe(className(`other/${FILE}`, "header-item"));
});

test("a sheet keeps its rules, with local classes and animations renamed and global ones left alone", () => {
  const { css, names, assets } = compileStyleModule(
    `/* DO NOT EDIT */.a-b:hover > .c:global(.Popover .on), .a-b::after { animation: turn 1s; background: url(./x.svg) }
     @keyframes turn { 50% { opacity: .5 } }
     @media (max-width: 10px) { [dir="rtl"] .c { color: red } }`,
    FILE,
  );
  const [a, c] = [names.get("a-b"), names.get("c")];
  expect(css.startsWith("/* DO NOT EDIT */")).toBe(true);
  expect(css).toContain(`.${a}:hover > .${c}.Popover .on, .${a}::after`);
  expect(css).toContain(`[dir="rtl"] .${c} { color: red }`);
  const animation = /animation: (turn-\w{5}) 1s/.exec(css)?.[1];
  expect(css).toContain(`@keyframes ${animation} { 50% { opacity: .5 } }`);
  expect(css).toContain('url("@@asset-0@@")');
  expect(assets).toEqual(["./x.svg"]);
});
