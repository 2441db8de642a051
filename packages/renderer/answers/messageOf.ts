/** What a failure says, or the other text when it says nothing. */
export function messageOf(error: unknown, otherwise: string): string {
  return (error instanceof Error && error.message) || otherwise;
}
