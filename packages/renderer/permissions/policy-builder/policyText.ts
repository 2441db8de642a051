/** Whether a text is a policy whose statements can be told apart. An empty one is a policy that has none yet. */
export function canBuildPolicy(text: string): boolean {
  try {
    return !text.trim() || typeof JSON.parse(text) === 'object';
  } catch {
    return false;
  }
}
