interface Page<Item> {
  items: readonly Item[] | undefined;
  NextToken: string | undefined;
}

interface Pages<Item> {
  list: (NextToken: string | undefined) => Promise<Page<Item>>;
  /** What a service is told to have done that leads round and round, as that would never end. */
  repeated: string;
  /** How many pages are read at most. */
  most?: number;
}

/** Reads a listing to its end, page by page. */
export async function collectPages<Item>({
  list,
  repeated,
  most = Number.POSITIVE_INFINITY,
}: Pages<Item>): Promise<{ items: Item[]; truncated: boolean }> {
  const collected: Item[] = [];
  const tokens = new Set<string>();
  let token: string | undefined;
  for (let count = 0; count < most; count++) {
    const { items = [], NextToken } = await list(token);
    collected.push(...items);
    if (!NextToken) return { items: collected, truncated: false };
    if (tokens.has(NextToken)) throw new Error(repeated);
    tokens.add(NextToken);
    token = NextToken;
  }
  return { items: collected, truncated: true };
}
