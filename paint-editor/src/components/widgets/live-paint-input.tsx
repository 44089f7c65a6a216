import { type KeyboardEvent, useState } from "react";
import { PaintInput, type PaintInputProps } from "./paint-input.tsx";

interface Props extends Omit<PaintInputProps, "onSubmit" | "range" | "small" | "type" | "value"> {
  value: number;
  min: number;
  max: number;
  onSubmit(value: number): void;
}

/**
 * A field for a number between two bounds, which it tells at every key. It goes on showing what is typed until it is left.
 */
export function LivePaintInput({ value, onSubmit, ...attributes }: Props) {
  const { min, max } = attributes;
  const [typed, setTyped] = useState<string | null>(null);

  const submit = (field: HTMLInputElement) => {
    // A lone minus sign leaves the field without a value.
    if (!field.validity.badInput) onSubmit(Math.max(min, Math.min(max, Number(field.value))));
  };
  const handleKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    if (event.key !== "Enter") return;
    submit(event.currentTarget);
    event.currentTarget.blur();
  };

  return (
    <PaintInput
      {...attributes}
      onBlur={() => setTyped(null)}
      onChange={({ target }) => {
        submit(target);
        setTyped(target.value);
      }}
      onKeyDown={handleKeyDown}
      range
      small
      type="number"
      value={typed ?? value}
    />
  );
}
