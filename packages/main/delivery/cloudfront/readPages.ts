import { collectPages } from '../../async/collectPages.ts';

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
  const { items } = await collectPages<Item>({
    repeated: lost,
    list: async (Marker) => {
      const { Items, NextMarker, IsTruncated } = (await read(Marker ? { Marker } : {})) ?? {};
      if (IsTruncated && !NextMarker) throw new Error(lost);
      return { items: Items, NextToken: NextMarker };
    },
  });
  return items;
}
