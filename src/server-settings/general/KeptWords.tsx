/*
 * Offers to put back an earlier typed text while a newer one stands in its place.
 */
import { PutBackButton } from "../PutBackButton";
import type { TextField } from "./generalFields";
import { useGeneralForm } from "./useGeneralForm";

export function KeptWords({ field }: { field: TextField }) {
  const { kept, putBack, disabled } = useGeneralForm();
  return kept[field] && !disabled && <PutBackButton onPress={() => putBack(field)} />;
}
