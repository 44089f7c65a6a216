import { type ChangeEvent, type KeyboardEvent, useState } from "react";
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
  // Outlines of drawings that were scaled have more digits than the field has room for.
  const shown = String(Math.round(value * 100) / 100);

  const handleChange = ({ target }: ChangeEvent<HTMLInputElement>) => {
    // A lone minus sign leaves the field without a value.
    if (!target.validity.badInput) onSubmit(Math.max(min, Math.min(max, Number(target.value))));
    setTyped(target.value);
  };
  const handleKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    // Everything is told already, and a field that shows 0 for several values must not make them one.
    if (event.key === "Enter") event.currentTarget.blur();
  };

  return (
    <PaintInput
      {...attributes}
      onBlur={({ target }) => {
        setTyped(null);
        // The framework lets 05 stand for a 5.
        target.value = shown;
      }}
      onChange={handleChange}
      onKeyDown={handleKeyDown}
      range
      small
      type="number"
      value={typed ?? shown}
    />
  );
}
