import { ChevronDown, ChevronUp } from "lucide-react";
import { useLayoutEffect, useRef } from "react";
import { IconButton } from "../ui/IconButton";
import { isTextField } from "../ui/isTextField";
import { useHeldButton } from "./useHeldButton";

interface Props {
  /** Of what is moved. */
  name: string;
  canMoveUp: boolean;
  canMoveDown: boolean;
  onMove: (direction: "up" | "down") => void;
}

/** Moves a row by one place at each press, and goes on with the same row while the pointer stays. */
export function MoveButtons({ name, canMoveUp, canMoveDown, onMove }: Props) {
  const areaRef = useRef<HTMLSpanElement>(null);
  const pressed = useRef<HTMLButtonElement | null>(null);
  const hold = useHeldButton();

  // A row that has changed its place loses the focus, and so does a button at the end of its way.
  useLayoutEffect(() => {
    const button = pressed.current;
    pressed.current = null;
    // Whoever writes, writes on.
    if (!button || isTextField(document.activeElement)) return;
    const next = button.disabled ? areaRef.current?.querySelector("button:enabled") : button;
    if (next instanceof HTMLElement) next.focus({ preventScroll: true });
  });

  return (
    <span ref={areaRef} className="server-move">
      {(["up", "down"] as const).map((direction) => {
        const isUp = direction === "up";
        const label = isUp ? "Переместить выше" : "Переместить ниже";
        return (
          <IconButton
            key={direction}
            icon={isUp ? ChevronUp : ChevronDown}
            label={label}
            aria-label={`${label}: ${name}`}
            disabled={!(isUp ? canMoveUp : canMoveDown)}
            onClick={(event) => {
              hold(event);
              pressed.current = event.currentTarget;
              onMove(direction);
            }}
          />
        );
      })}
    </span>
  );
}
