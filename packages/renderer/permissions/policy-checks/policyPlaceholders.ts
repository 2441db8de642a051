/** What of a policy's text still has to be replaced by something real, in the order in which it stands there. */
export function findPolicyPlaceholders(_text: string): string[] {
  return [];
}

/** Why a policy cannot be saved because of its placeholders. */
export function placeholderSaveError(_text: string): string | undefined {
  return undefined;
}
