import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { S3Tables } from '@aws-sdk/client-s3tables';
import { tableRequests } from '@corvane/bridge/cost/tables.ts';
import { beforeAll, expect, onTestFinished, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { tableUpkeep } from '../../../../test/support/tableUpkeep.ts';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { storesIn } from '../../testing/testStores.ts';
import { createWorkbench } from '../../workbench/index.ts';
import { registerTables } from './registerTables.ts';

/**
 * This state outlives a single test. The first test expects a target size of 512 and the second
 * writes 256, so their order matters.
 */
const upkeep = tableUpkeep();
const aws = await startAwsForTests({ answers: upkeep.answers });
const region = 'eu-west-1';
let tableBucketArn = '';

// The order is fixed: a namespace needs its bucket's ARN, and a table needs its namespace.
beforeAll(async () => {
  const client = new S3Tables({ region, endpoint: aws.endpoint, credentials: aws.credentials });
  const { arn: tableBucketARN } = await client.createTableBucket({ name: 'analytics' });
  tableBucketArn = tableBucketARN!;
  await client.createNamespace({ tableBucketARN, namespace: ['sales'] });
  await client.createTable({ tableBucketARN, namespace: 'sales', name: 'orders', format: 'ICEBERG' });
});

function signedIn(endpoint?: string) {
  const session = new TestSession(aws.credentials, endpoint);
  const folder = mkdtempSync(join(tmpdir(), 'corvane-tables-'));
  // Registered right after the folder is made, so it is removed even when the test fails later on.
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // All is recorded under the profile 'work', the same one that is made read-only further down.
  const workbench = createWorkbench(storesIn(folder), () => 'work');
  // The workbench is added to the session object itself, which then serves as the services that
  // the handlers need.
  registerTables(session.registry, Object.assign(session, { workbench }));
  return { api: clientOf(session.registry, tableRequests), workbench };
}

test('shows table buckets, namespaces, tables and their upkeep', async () => {
  const { api } = signedIn();
  expect(await api.zavuTablesListBuckets({ region })).toMatchObject({
    success: true,
    buckets: [{ arn: tableBucketArn, name: 'analytics', ownerAccountId: '123456789012' }],
  });
  expect(await api.zavuTablesListNamespaces({ region, tableBucketArn })).toEqual({
    success: true,
    namespaces: [{ name: 'sales' }],
  });
  expect(await api.zavuTablesListTables({ region, tableBucketArn })).toMatchObject({
    success: true,
    tables: [{ namespace: 'sales', name: 'orders' }],
  });
  const orders = { region, tableBucketArn, namespace: 'sales', name: 'orders' };
  expect(await api.zavuTablesGetHealth(orders)).toMatchObject({
    success: true,
    format: 'ICEBERG',
    compaction: { isOn: true, targetFileSizeMB: 512 },
    snapshots: { isOn: true, minSnapshotsToKeep: 3, maxSnapshotAgeHours: 120 },
    fileRemoval: { isOn: true, unreferencedDays: 3, nonCurrentDays: 10 },
    jobs: { icebergCompaction: { status: 'Successful' }, icebergSnapshotManagement: { status: 'Failed' } },
  });

  // The pattern fits only the maintenance of the whole bucket. That one refusal becomes
  // fileRemovalProblem, and the rest of the health is still shown.
  aws.fault({ service: 's3tables', path: /^\/buckets.*maintenance$/ }, { status: 403, code: 'AccessDenied' });
  const limited = await api.zavuTablesGetHealth(orders);
  expect(limited).toMatchObject({ success: true, fileRemovalProblem: 'AccessDenied' });
  // Listing has no such fallback, so here the refusal is the whole reply.
  aws.fault({ service: 's3tables', path: '/buckets' }, { status: 403, code: 'AccessDeniedException' });
  expect(await api.zavuTablesListBuckets({ region })).toMatchObject({ code: 'AccessDeniedException' });
});

test('a change of the upkeep keeps what it does not name, is asked for first, and is refused to a read-only profile', async () => {
  const { api, workbench } = signedIn();
  const orders = { region, tableBucketArn, namespace: 'sales', name: 'orders' };
  const change = { ...orders, kind: 'icebergCompaction', change: { targetFileSizeMB: 256 } } as const;
  // The type does not allow false, hence the cast: the check has to hold at run time too.
  expect(await api.zavuTablesUpdateMaintenance({ ...change, confirm: false as never })).toMatchObject({
    error: 'Explicit confirmation is required',
  });
  expect(await api.zavuTablesUpdateMaintenance({ ...change, confirm: true })).toEqual({ success: true });
  // The change named only the size. That strategy is still 'sort' shows that the old settings were
  // read and sent along.
  expect(upkeep.settings.icebergCompaction).toEqual({
    status: 'enabled',
    settings: { icebergCompaction: { targetFileSizeMB: 256, strategy: 'sort' } },
  });
  const removal = { region, tableBucketArn, confirm: true } as const;
  // Switching off names no days, yet 3 and 10 must survive for when it is switched on again.
  await api.zavuTablesUpdateBucketMaintenance({ ...removal, change: { isOn: false } });
  expect(upkeep.ofBucket.icebergUnreferencedFileRemoval).toEqual({
    status: 'disabled',
    settings: { icebergUnreferencedFileRemoval: { unreferencedDays: 3, nonCurrentDays: 10 } },
  });

  workbench.profiles.setReadOnly('work', true);
  expect(
    await api.zavuTablesUpdateMaintenance({ ...change, change: { isOn: false }, confirm: true }),
  ).toMatchObject({ success: false, code: 'READ_ONLY_PROFILE' });
  // The refused change would have switched compaction off, so 'enabled' proves that nothing was
  // sent.
  expect(upkeep.settings.icebergCompaction).toMatchObject({ status: 'enabled' });
  // Newest first. Four changes were asked for but three are listed, as the unconfirmed one leaves
  // no entry.
  expect(workbench.audit.list().map(({ status }) => status)).toEqual(['blocked', 'success', 'success']);
});

test('no key of another server goes to AWS', async () => {
  const { api } = signedIn('https://storage.example');
  // The count is taken after signing in, so a single request caused by the call below would show.
  const before = aws.requests({}).length;
  expect(await api.zavuTablesListBuckets({ region })).toMatchObject({ success: false });
  expect(aws.requests({}).length).toBe(before);
});
