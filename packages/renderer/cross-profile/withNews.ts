/** The list with a job as it stands now. It stays in its place, as the next click is meant for it; a new one comes first. */
export function withNews<Job extends { id: string }>(jobs: readonly Job[], job: Job): Job[] {
  const isKnown = jobs.some(({ id }) => id === job.id);
  return isKnown ? jobs.map((one) => (one.id === job.id ? job : one)) : [job, ...jobs];
}
