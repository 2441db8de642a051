/** The name of a rule or queue that leads a bucket's events to a function. */
export function triggerResourceName(functionName: string, suffix: string, maxLength = 64): string {
  const base = `corvane-${functionName}`.replace(/[^\w.-]/g, '-');
  return `${base.slice(0, maxLength - suffix.length - 1)}-${suffix}`;
}
