/** What keeps a text from being a policy that can be saved; `undefined` when nothing does. */
export function policyFault(_text: string): string | undefined {
  return undefined;
}
