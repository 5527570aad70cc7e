/*
 * Translates between a channel's list of role overrides and the single question whether it is
 * private. The channel's type gives the keys, which are then either looked for in the role's row
 * or written into it. Nothing is changed in place: a new list comes back.
 */
import type { ChannelType, Id, PermissionKey, PermissionOverride } from "../../core/records";

/** What the role "@everyone" lacks in a private channel. */
const PRIVACY_KEYS: Readonly<Record<ChannelType, readonly PermissionKey[]>> = {
  text: ["channel.view", "message.send"],
  post: ["channel.view", "post.publish", "post.comment"],
  voice: ["channel.view", "voice.connect", "voice.speak"],
};

export function buildPrivacyKeys(type: ChannelType): readonly PermissionKey[] {
  // The fallback serves a type that the table does not know at run time: hiding the channel still
  // works there.
  return PRIVACY_KEYS[type] ?? ["channel.view"];
}

export function isPrivateByOverrides(
  overrides: readonly PermissionOverride[],
  roleId: Id | null,
  keys: readonly PermissionKey[],
): boolean {
  const row = overrides.find((override) => override.roleId === roleId);
  // Private means that all keys are denied. A text channel that can be seen but not written in is
  // public here, and so is one without a row for the role.
  return row !== undefined && keys.every((key) => row.deny.includes(key));
}

/** What else is denied to the role, and all that is allowed to it, stays. */
export function applyPrivacyToOverrides(
  overrides: readonly PermissionOverride[],
  roleId: Id,
  keys: readonly PermissionKey[],
  isPrivate: boolean,
): PermissionOverride[] {
  // With text keys and "voice.video", "channel.view" denied, left is "voice.video". Making it
  // private adds both keys after that, so no key stands twice; making it public sends left alone.
  const own = overrides.find((override) => override.roleId === roleId);
  const others = overrides.filter((override) => override !== own);
  const left = own?.deny.filter((key) => !keys.includes(key)) ?? [];
  const row = { roleId, allow: own?.allow ?? [], deny: isPrivate ? [...left, ...keys] : left };
  return row.allow.length + row.deny.length > 0 ? [...others, row] : others;
}
