import { type ComponentType, type KeyboardEvent, useEffect, useLayoutEffect, useRef, useState } from "react";
import type { InputProps } from "./input.tsx";
import { useOpenField } from "./open-fields.ts";

type BufferedProps<Value extends string | number> = Omit<InputProps, "onSubmit" | "ref" | "value"> & {
  value?: Value;
  onSubmit: (value: Value) => void;
  /** Half of the value would do harm: nothing is told before the field is left. */
  onlyWhenLeft?: boolean;
};

/**
 * Makes a field that keeps what is typed to itself until Enter is pressed or the field is left.
 * A field whose value is a number submits numbers only; an emptied one submits 0.
 */
export function BufferedInputHOC(Field: ComponentType<InputProps>) {
  return <Value extends string | number>(props: BufferedProps<Value>) => <Buffered {...props} field={Field} />;
}

function Buffered<Value extends string | number>(props: BufferedProps<Value> & { field: ComponentType<InputProps> }) {
  const { field: Field, value, onSubmit, onlyWhenLeft = false, ...attributes } = props;
  const element = useRef<HTMLInputElement>(null);
  const [typed, setTyped] = useState<string | null>(null);
  // The text as it is now: Enter commits and leaves the field in one go, before anything is drawn again.
  const current = useRef<string | null>(null);
  /** What of it was submitted while the user was typing. */
  const submitted = useRef<string | null>(null);

  const keep = (text: string | null) => {
    current.current = text;
    setTyped(text);
  };

  const submit = (text: string) => {
    if (typeof value !== "number") onSubmit(text as Value);
    else if (Number.isFinite(Number(text))) onSubmit(Number(text) as Value);
  };

  /** Gives what has been typed and not submitted yet. */
  const takeTyped = (): string | null => {
    const text = current.current;
    if (text === submitted.current || element.current?.validity?.badInput) return null;
    submitted.current = text;
    return text;
  };

  const commit = () => {
    const text = takeTyped();
    keep(null);
    submitted.current = null;
    if (text !== null) submit(text);
  };
  useOpenField(() => {
    const text = onlyWhenLeft ? null : takeTyped();
    if (text !== null) submit(text);
  });

  const latestCommit = useRef(commit);
  latestCommit.current = commit;

  // A blur event sent by a script does not reach the framework's own handler.
  useEffect(() => {
    const field = element.current;
    const handleBlur = () => latestCommit.current();
    field?.addEventListener("blur", handleBlur);
    return () => field?.removeEventListener("blur", handleBlur);
  }, []);

  const shown = String(value ?? "");
  // The framework lets a number stand as it was typed, such as 05, where it is equal to the value.
  useLayoutEffect(() => {
    if (typed === null && element.current && element.current.value !== shown) element.current.value = shown;
  }, [typed, shown]);

  const handleKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    attributes.onKeyDown?.(event);
    if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
    commit();
    event.currentTarget.blur();
  };

  return (
    <Field
      {...attributes}
      ref={element}
      value={typed ?? shown}
      onChange={(event) => keep(event.target.value)}
      onKeyDown={handleKeyDown}
    />
  );
}
