import { useImperativeHandle, useLayoutEffect, useRef } from "react";
import type { ComponentProps } from "react";

/**
 * For every text of more than one line. What waited in it is gone on with at its end: a browser would leave
 * whoever comes back by the keyboard, or by a button beside it, before the first word.
 */
export function TextArea({ ref, ...field }: ComponentProps<"textarea">) {
  const fieldRef = useRef<HTMLTextAreaElement>(null);
  useImperativeHandle(ref, () => fieldRef.current!, []);
  useLayoutEffect(() => {
    const { length } = fieldRef.current!.value;
    fieldRef.current!.setSelectionRange(length, length);
  }, []);
  return <textarea ref={fieldRef} {...field} />;
}
