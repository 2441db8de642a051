const start = 'local-index:';
const farthest = 10_000_000_000;

export const makeLocalIndexContinuationToken = (offset: number) => `${start}${offset}`;

/** How many children of a folder have been listed before; 0 without a token. */
export function parseLocalIndexContinuationToken(token: unknown): number {
  if (token === undefined || token === null || token === '') return 0;
  const [, digits] = /^local-index:(0|[1-9]\d*)$/.exec(String(token)) ?? [];
  if (!digits) throw new Error('Invalid local-index continuation token');
  const offset = Number(digits);
  if (offset > farthest) throw new Error('Local-index continuation token is out of range');
  return offset;
}
