/** A name as a query has it. Whatever it is, it stays a name. */
export function quoteAthenaIdentifier(name: string): string {
  return `"${name.replaceAll('"', '""')}"`;
}
