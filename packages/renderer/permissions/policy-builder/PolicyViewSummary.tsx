/** The statements of a policy to read. */
export function PolicyViewSummary({ text }: { text: string }) {
  return text && null;
}
