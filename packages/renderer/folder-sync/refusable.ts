/** A reply of folder sync that says in `ok` or `error` that nothing was done, in the form that all others have. */
export async function refusable<Reply extends object>(request: Promise<Reply>) {
  const reply: Reply & { ok?: boolean; canceled?: boolean; error?: string } = await request;
  const isDone = reply.error === undefined && (reply.ok !== false || reply.canceled);
  return isDone ? reply : { ...reply, success: false as const };
}
