/** Whether a trigger with this filter starts its function for an object. */
export function keyMatchesFilter(key: string, prefix = '', suffix = ''): boolean {
  return key.startsWith(prefix) && key.endsWith(suffix);
}
