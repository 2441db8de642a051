const tasks = new Set<() => void>();

process.on('exit', () => {
  for (const task of [...tasks].reverse()) task();
});

/** Does something when this process exits, the newest task first, unless it is taken back by the function answered. */
export function atExit(task: () => void): () => void {
  tasks.add(task);
  return () => void tasks.delete(task);
}
