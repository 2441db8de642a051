/*
 * Narrows a Region down to one table in three dependent steps: table bucket, namespace, table.
 * Each step looks for the kept choice among what was read and falls back to the first item, and
 * its result is part of the key and request of the next read, which stays disabled until there is
 * one. The choice is kept per Region, and a table bucket opened from elsewhere is written into it
 * once.
 */
import type { TableAddress } from '@corvane/bridge/cost/tables.ts';
import { useEffect, useEffectEvent } from 'react';
import { collectAllPages } from '../../answers/collectAllPages.ts';
import { useKeptEdits } from '../../hooks/useKeptEdits.ts';
import { useTableBuckets } from '../../hooks/useTableBuckets.ts';
import { useRead } from '../../requests/index.ts';
import type { BuildTabProps } from '../../window/index.ts';

/** A table of a table bucket, with what Athena needs to know of that. */
export interface ChosenTable extends TableAddress {
  bucketName: string;
}

/**
 * These are wishes, not facts: a kept value that is no longer in its list stays here, while the
 * hook returns the first item instead.
 */
interface Choice {
  tableBucketArn?: string | undefined;
  namespace?: string | undefined;
  name?: string | undefined;
  /** What was opened from elsewhere and has been followed. */
  opened?: BuildTabProps['tableBucket'];
}

/** What there is to choose from, and the table that was chosen: the first until the user does. */
export function useTableChoice(region: string, opened: BuildTabProps['tableBucket']) {
  const [kept, keep] = useKeptEdits<Choice>(`table in ${region}`);
  const followOpened = useEffectEvent((next: BuildTabProps['tableBucket']) => {
    // Compares the object itself, not its ARN. The same opened object is thus not followed again
    // after the user has chosen another bucket, but a new object with the same ARN is.
    if (next && next !== kept?.opened) keep({ tableBucketArn: next.arn, opened: next });
  });
  useEffect(() => followOpened(opened), [opened]);

  const buckets = useTableBuckets(region);
  const bucket = pick(itemsOf(buckets), ({ arn }) => arn === kept?.tableBucketArn);
  // The empty string stands for no bucket in the key; the read is disabled then, so it is not
  // sent.
  const tableBucketArn = bucket?.arn ?? '';
  const namespaces = useRead({
    key: ['tableNamespaces', region, tableBucketArn],
    request: () =>
      collectAllPages(
        (nextToken) => api.zavuTablesListNamespaces({ region, tableBucketArn, nextToken }),
        'namespaces',
      ),
    enabled: bucket !== undefined,
  });
  const namespace = pick(itemsOf(namespaces), ({ name }) => name === kept?.namespace)?.name ?? '';
  const tables = useRead({
    key: ['tables', region, tableBucketArn, namespace],
    request: () =>
      collectAllPages(
        (nextToken) => api.zavuTablesListTables({ region, tableBucketArn, namespace, nextToken }),
        'tables',
      ),
    enabled: namespace !== '',
  });
  // Names are looked up within the current bucket and namespace, so a kept name that also exists
  // in another namespace selects the table there.
  const found = pick(itemsOf(tables), ({ name }) => name === kept?.name);
  const table: ChosenTable | undefined = bucket &&
    found && { region, tableBucketArn, bucketName: bucket.name, namespace, name: found.name };

  return {
    buckets,
    bucket,
    namespaces,
    namespace,
    tables,
    table,
    /** Another one for each table. */
    id: JSON.stringify(table),
    // Carries the followed object along. Were it missing from what is kept, the effect would take
    // it for a new one on the next mount and replace the user's choice.
    choose: (next: Omit<Choice, 'opened'>) => keep({ opened: kept?.opened, ...next }),
  };
}

/** What was read; nothing before that. */
export function itemsOf<Item>(
  reading: { isPending: boolean; isLoadingError: boolean } | { data: readonly Item[] },
): readonly Item[] {
  return 'data' in reading && reading.data ? reading.data : [];
}

function pick<Item>(items: readonly Item[], isChosen: (item: Item) => boolean): Item | undefined {
  return items.find(isChosen) ?? items[0];
}
