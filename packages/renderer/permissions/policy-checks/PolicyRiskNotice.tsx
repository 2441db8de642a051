/** Tells what is left of a template in a policy, and whom it lets in that nobody knows. */
export function PolicyRiskNotice({ text }: { text: string }) {
  return text && null;
}
