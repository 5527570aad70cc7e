import { z } from "zod";

export const anId = z.int().positive();
export const aName = (longest = 100) => z.string().trim().min(1).max(longest);
export const aText = (longest = 4000) => z.string().trim().max(longest);
/** An empty text stands for no colour. */
export const aColor = aText().regex(/^(#[0-9a-f]{6})?$/i);
export const positions = z.array(z.object({ id: anId, position: z.int().min(0) }));
