import { useRef } from "react";
import type { ComponentProps } from "react";

interface Props extends Omit<ComponentProps<"input">, "type" | "value" | "onChange"> {
  value: number;
  onSlide: (value: number) => void;
}

/** A finger on the slider. */
interface Touch {
  readonly x: number;
  readonly valueBefore: number;
  /** The value under it: browsers move the slider there as soon as it comes down. */
  valueBelow?: number;
  isSliding?: boolean;
}

/** So far a finger moves to the side before it slides. */
const SLIDING_PX = 4;

/**
 * A range that takes a value only from a finger that means it, one that taps or moves to the side, and not
 * from one that scrolls the page over it.
 */
export function Slider({ value, onSlide, ...range }: Props) {
  const touch = useRef<Touch>(null);

  function take(): Touch | null {
    const { current } = touch;
    touch.current = null;
    return current;
  }

  return (
    <input
      type="range"
      value={value}
      {...range}
      onPointerDown={({ pointerType, clientX: x }) => {
        touch.current = pointerType === "mouse" ? null : { x, valueBefore: value };
      }}
      onPointerMove={({ clientX }) => {
        const { current } = touch;
        if (current && Math.abs(clientX - current.x) > SLIDING_PX) current.isSliding = true;
      }}
      onChange={({ target: { valueAsNumber } }) => {
        const { current } = touch;
        if (current && !current.isSliding) current.valueBelow = valueAsNumber;
        else onSlide(valueAsNumber);
      }}
      onPointerUp={() => {
        const tap = take();
        if (tap?.valueBelow !== undefined && !tap.isSliding) onSlide(tap.valueBelow);
      }}
      // The browser scrolls with the finger from here on.
      onPointerCancel={() => {
        const slide = take();
        if (slide?.isSliding) onSlide(slide.valueBefore);
      }}
    />
  );
}
