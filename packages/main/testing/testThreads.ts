import type { Worker } from 'node:worker_threads';

const threads = new Set<Worker>();
process.on('worker', (thread) => threads.add(thread));

/** Ends the threads that were started so far. A program leaves its own to the end of its process, and each takes 40 MB. */
export async function endThreads(): Promise<void> {
  const ended = [...threads].map((thread) => thread.terminate());
  threads.clear();
  await Promise.all(ended);
}
