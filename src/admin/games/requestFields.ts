import type { GameRequest } from "../../core/records";

/** What the moderator decides about a game that somebody asked for. */
export interface RequestFields {
  readonly name: string;
  readonly exe: string;
  readonly steamUrl: string;
  readonly note: string;
}

/** Only fields in which something was typed; an emptied one is an empty text. */
export type TypedFields = Partial<RequestFields>;

/** What stands in the fields: what was typed, else what was decided, else what was asked for. */
export function shownFields(request: GameRequest, typed: TypedFields = {}): RequestFields {
  return {
    name: request.approvedName || request.requestedName || "",
    exe: request.approvedExe || "",
    steamUrl: request.approvedSteamUrl || request.requestedSteamUrl || "",
    note: request.moderatorNote || "",
    ...typed,
  };
}

/** For a field that is left out when it is empty. */
export function filled(text: string | null | undefined): string | undefined {
  return text?.trim() || undefined;
}
