/** The text in a file; undefined when it is none. */
export function readAsText(data: Buffer): string | undefined {
  // A character takes up to 4 bytes.
  const start = data.toString('utf8', 0, 4 * 512).slice(0, 512);
  return start.includes('\0') ? undefined : data.toString();
}
