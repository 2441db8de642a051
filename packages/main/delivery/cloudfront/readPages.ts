interface Page<Item> {
  Items?: Item[] | undefined;
  NextMarker?: string | undefined;
  IsTruncated?: boolean | undefined;
}

/** Reads a list of CloudFront to its end. One that leads nowhere or round and round fails with `lost`. */
export async function readPages<Item>(
  read: (page: { Marker?: string }) => Promise<Page<Item> | undefined>,
  lost: string,
): Promise<Item[]> {
  const items: Item[] = [];
  const markers = new Set<string>();
  let page = await read({});
  for (;;) {
    items.push(...(page?.Items ?? []));
    const Marker = page?.NextMarker;
    if (!Marker && !page?.IsTruncated) return items;
    if (!Marker || markers.has(Marker)) throw new Error(lost);
    markers.add(Marker);
    page = await read({ Marker });
  }
}
