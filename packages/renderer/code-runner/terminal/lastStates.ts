/** What a terminal would show in the end: progress is printed over itself, and only its last state stays. */
export function lastStates(output: string): string {
  return output.replaceAll('\r\n', '\n').replace(
    /[^\n]*\r[^\n]*/g,
    (line) =>
      line
        .split('\r')
        .findLast((state) => state.trim())
        ?.trimEnd() ?? '',
  );
}
