import { type ComponentType, type KeyboardEvent, useState } from "react";
import type { PaintInputProps } from "./paint-input.tsx";

export interface LiveProps extends Omit<PaintInputProps, "onSubmit" | "value"> {
  value: number;
  min?: number;
  max?: number;
  onSubmit(value: number): void;
}

/**
 * Makes a field that submits its number at every key, kept between its bounds. It goes on showing what is typed until it
 * is left.
 */
export const PaintLiveInputHOC = (Field: ComponentType<PaintInputProps>) =>
  function LiveInput({ value, onSubmit, ...attributes }: LiveProps) {
    const { min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY } = attributes;
    const [typed, setTyped] = useState<string | null>(null);

    const submit = (field: HTMLInputElement) => {
      const number = Number(field.value);
      // A lone minus sign leaves the field without a value.
      if (!field.validity.badInput && !Number.isNaN(number)) onSubmit(Math.max(min, Math.min(max, number)));
    };
    const handleKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
      if (event.key !== "Enter") return;
      submit(event.currentTarget);
      event.currentTarget.blur();
    };

    return (
      <Field
        {...attributes}
        onBlur={() => setTyped(null)}
        onChange={({ target }) => {
          submit(target);
          setTyped(target.value);
        }}
        onKeyDown={handleKeyDown}
        value={typed ?? value}
      />
    );
  };
