/** A value in a table that other programs read. They would run what begins like a formula, and others may have named it. */
export function csvCell(value: unknown): string {
  const text = String(value ?? '').replace(/^[=+\-@＝＋－＠\t\r\n]/, "'$&");
  return `"${text.replaceAll('"', '""')}"`;
}
