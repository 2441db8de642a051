import { type DeliveryLogRow, logFields } from '@corvane/bridge/publish/edge.ts';

/** They can let somebody in. */
const secrets: readonly string[] = ['cs-uri-query', 'cs(Cookie)'];

/** Reads a standard log of CloudFront, whose first lines name its fields. */
export async function* readLogLines(lines: AsyncIterable<string>): AsyncIterable<DeliveryLogRow> {
  let names: string[] = [];
  for await (const line of lines) {
    if (line.startsWith('#Fields:')) names = line.slice('#Fields:'.length).trim().split(/\s+/);
    if (line.startsWith('#') || !line) continue;
    const values = line.split('\t');
    const told = logFields.flatMap((field) => {
      const value = values[names.indexOf(field)];
      if (value === undefined) return [];
      return [[field, secrets.includes(field) && value !== '-' ? '…' : value]];
    });
    yield Object.fromEntries(told);
  }
}
