// @vitest-environment fresh-jsdom
import type { ComponentProps } from "react";
import { afterEach, expect, it, vi } from "vitest";
import type { VirtualMachine } from "#runtime/vm.ts";
import { click, render, type } from "../../../testing/render.tsx";
import { VariablePrompt } from "./variable-prompt.tsx";

/**
 * Each test fills this through openPrompt and the hook below unmounts it, so a test that never
 * opens a prompt would have the hook act on the page of the test before, or on undefined.
 */
let page: ReturnType<typeof render>;
afterEach(() => page.unmount());

/**
 * The number is what the fake runtime reports as its count of cloud variables. The props in the
 * second argument are spread last and so win over the ones written out.
 */
function openPrompt(cloudVariables = 0, more: Partial<ComponentProps<typeof VariablePrompt>> = {}) {
  const onOk = vi.fn();
  const runtime = { canAddCloudVariable: () => true, getNumberOfCloudVariables: () => cloudVariables };
  page = render(
    <VariablePrompt
      defaultValue="score"
      isStage={false}
      label="New variable name:"
      showCloudOption
      showListMessage={false}
      showVariableOptions
      title="New Variable"
      vm={{ runtime } as unknown as VirtualMachine}
      onCancel={() => {}}
      onOk={onOk}
      {...more}
    />,
  );
  const field = (selector: string) => document.querySelector<HTMLInputElement>(`input${selector}`)!;
  const confirm = () =>
    click([...document.querySelectorAll("button")].find(({ textContent }) => textContent === "OK")!);
  return { onOk, field, confirm };
}

// The prompt offers "score", but nothing is typed, so the name is still the empty string it began
// with.
it("reports the empty name when the offered one is confirmed unchanged", () => {
  const { onOk, confirm } = openPrompt();
  confirm();
  expect(onOk).toHaveBeenCalledWith("", { scope: "global", isCloud: false });
});

// Local is picked before the box is ticked, so the global scope at the end can only come from the
// tick. The limit warns but does not block: with 10 variables the box still works.
it("makes cloud variables for all sprites only, and says when the platform takes no more", () => {
  const { onOk, field, confirm } = openPrompt(10);
  type(field(":not([type])"), "lives");
  click(field("[value=local]"));
  click(field("[type=checkbox]"));
  expect(field("[value=local]").disabled).toBe(true);
  expect(document.body.textContent).toContain("exceed Zorbel's limit of 10 variables");
  confirm();
  expect(onOk).toHaveBeenCalledWith("lives", { scope: "global", isCloud: true });
});

// The whole text is compared, so a single extra word about scope or cloud would fail here.
it("says nothing of the cloud where a cloud variable gets another name only", () => {
  openPrompt(1, { showVariableOptions: false, variable: { isLocal: false, isCloud: true } });
  expect(document.body.textContent).toBe("New VariableNew variable name:CancelOK");
});
