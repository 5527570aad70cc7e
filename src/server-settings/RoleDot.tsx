import type { CSSProperties } from "react";
import { DEFAULT_COLOR } from "./roles/workingCopy";

/** A role's colour in front of its name. */
export function RoleDot({ color }: { color: string | null | undefined }) {
  const style = { "--role-color": color || DEFAULT_COLOR } as CSSProperties;
  return <span aria-hidden className="server-role-dot" style={style} />;
}
