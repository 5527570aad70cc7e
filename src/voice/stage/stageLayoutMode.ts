/**
 * Turns three optional flags into a complete layout: a missing flag counts as false, and the
 * result holds the flags next to the classes, both as a list and joined with spaces.
 */
interface StageFlags {
  chatHidden?: boolean;
  expanded?: boolean;
  fullscreen?: boolean;
}

interface StageLayoutMode extends Required<StageFlags> {
  classes: string[];
  className: string;
}

/** The classes by which the stylesheet sizes the stage. */
export function resolveStageLayoutMode(flags: StageFlags = {}): StageLayoutMode {
  const chatHidden = Boolean(flags.chatHidden);
  const expanded = Boolean(flags.expanded);
  const fullscreen = Boolean(flags.fullscreen);
  // One of the two chat classes is present in either case.
  const classes = ["vl-stage-layout", chatHidden ? "is-chat-hidden" : "is-chat-open"];
  if (expanded) {
    classes.push("is-expanded");
  }
  if (fullscreen) {
    classes.push("is-fullscreen");
  }
  return { chatHidden, expanded, fullscreen, classes, className: classes.join(" ") };
}
