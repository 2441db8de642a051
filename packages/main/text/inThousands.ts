/** A count for the user, such as 1,000,000. */
export function inThousands(count: number): string {
  return count.toLocaleString('en-US');
}
