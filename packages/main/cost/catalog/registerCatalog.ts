/*
 * Connects the Glue requests of the bridge to the functions that carry them out. In each handler,
 * answer wraps the whole work with one common failure message, and ask supplies a Glue client for
 * the region of the request. Short calls are written out here, while listing, reading and creating
 * tables is left to the neighbouring modules. Calls whose reply holds nothing of use to the window
 * answer with an empty object.
 */
import { glueRequests } from '@corvane/bridge/cost/glue.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient, type QueryServices, serviceAsker } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { checkTable } from './checkTable.ts';
import { createTable } from './createTable.ts';
import { listDatabases, listTables, readTable } from './readCatalog.ts';

/** Answers the window's requests to the Glue catalog, from which Athena knows what objects hold. */
export function registerCatalog(requests: RequestRegistry, services: QueryServices): void {
  // The import stands inside a function, so registering the handlers does not itself load the Glue
  // SDK.
  const getGlue = services.clients.serviceClients(
    'Glue',
    async () => (await import('@aws-sdk/client-glue')).Glue,
  );
  const ask = serviceAsker(services, getGlue, 'Region is required for Glue operations');
  // The work comes as a function, not as a promise, so that even an error thrown before its first
  // await is raised inside answerCoded.
  const answer = <Reply extends object>(work: () => Promise<Reply>) => answerCoded('Glue has failed', work);

  const handlers = logged<typeof glueRequests>({
    glueListDatabases: ({ region }) => answer(() => ask(region, listDatabases)),
    glueCreateDatabase: ({ region, name: Name, description: Description }) =>
      answer(() =>
        ask(region, async (glue) => {
          await glue.createDatabase({ DatabaseInput: { Name, Description } });
          return {};
        }),
      ),
    // Spreading copies the found database into a new object; if the reply has none, the window
    // gets an empty object instead of undefined.
    glueGetDatabase: ({ region, name: Name }) =>
      answer(() =>
        ask(region, async (glue) => ({ database: { ...(await glue.getDatabase({ Name })).Database } })),
      ),
    glueListTables: ({ region, database }) => answer(() => ask(region, (glue) => listTables(glue, database))),
    glueGetTable: ({ region, database, name }) =>
      answer(() => ask(region, (glue) => readTable(glue, database, name))),
    glueCreateTableFromS3Prefix: (request) =>
      answer(async () => {
        // The check runs before ask, so a request it throws on causes no call to Glue, yet its
        // error takes the same way back as one from Glue.
        checkTable(request);
        return await ask(request.region, (glue) => createTable(glue, holdClient(services), request));
      }),
    glueDeleteTable: ({ region, database: DatabaseName, name: Name }) =>
      answer(() =>
        ask(region, async (glue) => {
          await glue.deleteTable({ DatabaseName, Name });
          return {};
        }),
      ),
  });
  registerHandlers(requests, glueRequests)(handlers);
}
