/** What a terminal would show in the end: progress is printed over itself, and only its last state stays. */
export function lastStates(output: string): string {
  if (!output.includes('\r')) return output;
  return output.replaceAll('\r\n', '\n').split('\n').map(lastState).join('\n');
}

function lastState(line: string): string {
  if (!line.includes('\r')) return line;
  const state = line.split('\r').findLast((each) => each.trim()) ?? '';
  return state.trimEnd();
}
