/*
 * Checks which source wins for each mix of index, table and user choice. Each row names only what
 * differs from a bucket that has nothing, and a piece of the reason that the user would read. The
 * flags are not listed in the rows but derived from the row's source and index.
 */
import type { LocalIndexStatus } from '@corvane/bridge/local-index/inventory.ts';
import { expect, test } from 'vitest';
import { chooseSearchSource } from './chooseSearchSource.ts';

const fresh: LocalIndexStatus = { indexed: true, fresh: true, freshForMs: 86_400_000 };
/**
 * Rows must pass this very object, since the test compares by identity to decide whether a stale
 * index is expected; a copy would count as none.
 */
const stale = { ...fresh, fresh: false };
const table = { configured: true, namespace: 'b', inventoryTable: { name: 'i', status: 'ACTIVE' } };
const nothing = { localIndex: undefined, metadata: undefined, preferLive: false, allowStaleIndex: false };

test.each<[sources: Partial<Parameters<typeof chooseSearchSource>[0]>, source: string, reason: string]>([
  [{}, 'live', 'No Local Index or S3 Metadata table'],
  [{ localIndex: fresh, metadata: table }, 'local-index', 'updated within the last 24 hours'],
  [{ localIndex: fresh, metadata: table, preferLive: true }, 'live', 'You chose'],
  [{ localIndex: { ...fresh, prefix: 'logs/' } }, 'live', 'No Local Index'],
  [{ localIndex: stale }, 'live', 'older than 24 hours, so'],
  [{ localIndex: stale, metadata: table }, 's3-metadata', 'within about an hour'],
  [{ localIndex: stale, metadata: table, allowStaleIndex: true }, 'local-index', 'because you chose it'],
])('%j: %s', (sources, source, reason) => {
  const route = chooseSearchSource({ ...nothing, ...sources });
  expect(route).toMatchObject({
    source,
    reason: expect.stringContaining(reason),
    staleIndexAvailable: sources.localIndex === stale,
    canSearchLive: source !== 'live',
    requiresSubmit: source === 's3-metadata',
  });
});
