/** A reply of folder sync that says in `error` why nothing was done, in the form that all others have. */
export async function refusable<Reply extends object>(request: Promise<Reply>) {
  const reply: Reply & { error?: string } = await request;
  return reply.error === undefined ? reply : { ...reply, success: false as const };
}
