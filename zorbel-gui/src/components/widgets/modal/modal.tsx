import { useEffect, useLayoutEffect, useRef } from "react";
import { useEditorState } from "../../../lib/store-hooks.ts";
import { ModalView, type ModalViewProps } from "./modal-view.tsx";
import { openFrame } from "./open-frames.ts";

interface Props extends Omit<ModalViewProps, "isRtl"> {
  id: string;
}

/** The frame of every dialog. Its owner renders it while the dialog is open. */
export function Modal({ id, onRequestClose, ...view }: Props) {
  const isRtl = useEditorState((state) => state.locales.isRtl);
  const close = useRef(onRequestClose);
  useLayoutEffect(() => {
    close.current = onRequestClose;
  });
  useEffect(() => openFrame(id, () => close.current?.()), [id]);
  return <ModalView {...view} isRtl={isRtl} onRequestClose={onRequestClose} />;
}
