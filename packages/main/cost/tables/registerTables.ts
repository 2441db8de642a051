/*
 * Connects the window's S3 Tables requests to the functions that read and change tables. Reads go
 * through a wrapper that turns errors into coded replies, while the two changes go through the
 * workbench, which asks for confirmation and keeps a record. Both ways take their client for the
 * request's region from the same asker.
 */
import { tableRequests } from '@corvane/bridge/cost/tables.ts';
import type { RequestRegistry } from '@corvane/shell';
import { type QueryServices, serviceAsker } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { recordedChange, type Workbench } from '../../workbench/index.ts';
import { listNamespaces, listTableBuckets, listTables } from './readTables.ts';
import { readTableHealth, updateFileRemoval, updateUpkeep } from './upkeep.ts';

interface TableServices extends QueryServices {
  workbench: Workbench;
}

/**
 * These two are taken out of the topic, so the handlers below neither have to cover them nor are
 * registered for them.
 */
const { zavuLakehouseInferPrefix, zavuLakehouseCatalogHygiene, ...topic } = tableRequests;

/** Answers the window's requests to S3 Tables, which keeps tables in buckets of their own. */
export function registerTables(requests: RequestRegistry, services: TableServices): void {
  const { workbench } = services;
  // The SDK is imported inside the function, so registering the handlers does not load it yet.
  const getClient = services.clients.serviceClients(
    'S3 Tables',
    async () => (await import('@aws-sdk/client-s3tables')).S3Tables,
  );
  const ask = serviceAsker(services, getClient, 'Region is required');
  const answer = <Reply extends object>(work: () => Promise<Reply>) =>
    answerCoded('Unexpected AWS error', work);

  const handlers = logged<typeof topic>({
    // The region picks the client and is split off here. The rest is passed on as the page wanted.
    zavuTablesListBuckets: ({ region, ...page }) =>
      answer(() => ask(region, (client) => listTableBuckets(client, page))),
    zavuTablesListNamespaces: ({ region, tableBucketArn, nextToken }) =>
      answer(() => ask(region, (client) => listNamespaces(client, tableBucketArn, nextToken))),
    zavuTablesListTables: ({ region, ...wanted }) =>
      answer(() => ask(region, (client) => listTables(client, wanted))),
    zavuTablesGetHealth: (table) =>
      answer(() => ask(table.region, (client) => readTableHealth(client, table))),
    // The resource names the table within its bucket, ending for example in /sales.orders.
    zavuTablesUpdateMaintenance: (update) =>
      recordedChange(workbench, {
        operation: 'Change S3 Tables maintenance',
        resource: `${update.tableBucketArn}/${update.namespace}.${update.name}`,
        confirm: update.confirm,
        // Handed over as a function, so a change that is refused has not sent anything to S3
        // Tables.
        make: () => ask(update.region, (client) => updateUpkeep(client, update)),
      }),
    zavuTablesUpdateBucketMaintenance: (update) =>
      recordedChange(workbench, {
        operation: 'Change S3 Tables maintenance',
        resource: update.tableBucketArn,
        confirm: update.confirm,
        make: () => ask(update.region, (client) => updateFileRemoval(client, update)),
      }),
  });
  registerHandlers(requests, topic)(handlers);
}
