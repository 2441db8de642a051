/** Waits until nothing moves or fades any more: a click could miss it, and its colours are half-way. Spinners never end. */
export async function untilStill(): Promise<void> {
  const moving = document
    .getAnimations()
    .filter(({ effect }) => effect?.getComputedTiming().endTime !== Number.POSITIVE_INFINITY);
  await Promise.all(moving.map(({ finished }) => finished.catch(() => {})));
}
