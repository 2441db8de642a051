/*
 * Registers two requests: one infers a table from the files under a prefix, the other audits a
 * table of the Glue catalog. Inference needs only the S3 client, while the audit also gets a Glue
 * client for the region, through ask. Both run inside answerCoded, each with its own failure
 * message.
 */
import { tableRequests } from '@corvane/bridge/cost/tables.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient, type QueryServices, serviceAsker } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { requireBucketName } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { auditTable } from './auditTable.ts';
import { inferTable } from './inferTable.ts';

const { zavuLakehouseInferPrefix, zavuLakehouseCatalogHygiene } = tableRequests;
/**
 * Limits this registration to two of the requests in tableRequests; the handlers are typed by the
 * same object, so the two stay in step.
 */
const topic = { zavuLakehouseInferPrefix, zavuLakehouseCatalogHygiene };

/** Answers what the window asks about tables over the files of a folder. */
export function registerLakehouse(requests: RequestRegistry, services: QueryServices): void {
  const getGlue = services.clients.serviceClients(
    'Glue',
    async () => (await import('@aws-sdk/client-glue')).Glue,
  );
  const ask = serviceAsker(services, getGlue, 'Region is required for Glue operations');
  const handlers = logged<typeof topic>({
    zavuLakehouseInferPrefix: ({ bucketName, prefix }) =>
      answerCoded('The files could not be read', async () => {
        // Stands inside the callback, so that a bad name is answered by answerCoded like any other
        // failure.
        requireBucketName(bucketName);
        return await inferTable(holdClient(services), bucketName, String(prefix ?? ''));
      }),
    zavuLakehouseCatalogHygiene: ({ region, database, table }) =>
      answerCoded('The table could not be checked', () =>
        ask(region, (glue) => auditTable(glue, holdClient(services), { database, table })),
      ),
  });
  registerHandlers(requests, topic)(handlers);
}
