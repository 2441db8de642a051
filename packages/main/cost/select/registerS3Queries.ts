/*
 * Connects two requests of the window to the modules that carry them out. Each checks its input
 * first and the sign-in next, and only then sends something. What is thrown on the way becomes a
 * failure reply.
 */
import { queryRequests } from '@corvane/bridge/cost/queries.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient, type QueryServices } from '../../connections/index.ts';
import { answerCoded, failureOf } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { describeObject } from './describeObject.ts';
import { requireObject, toSelectInput } from './selectInput.ts';
import { selectObject } from './selectObject.ts';
import { explainUnavailable, refuseBucket } from './unavailable.ts';

/** Answers the window's queries of single objects, which S3 or the compatible server runs itself. */
export function registerS3QueryIPCHandlers(requests: RequestRegistry, services: QueryServices): void {
  // Returns a function instead of a client. It is called again before each request, and throws
  // once the connection has changed.
  const getClient = () => {
    requireInput(services.identity.currentOwner(), 'No credentials available', 'Error');
    return holdClient(
      services,
      'Connection changed while querying the object. Retry with the current profile.',
    );
  };
  const handlers = logged<typeof queryRequests>({
    getObjectInfo: (address) =>
      answerCoded('Failed to get object info', async () => {
        requireObject(address);
        return await describeObject(getClient()(), address);
      }),
    async s3Select(query) {
      // Read before the first await, so that refusal and explanation fit the server with which the
      // query began.
      const isAws = !services.clients.getEndpointConfig();
      try {
        const { input, format } = toSelectInput(query);
        const client = getClient();
        // False for other servers, so a bucket named lake--x-s3 is refused on AWS but queried
        // elsewhere.
        const refusal = isAws && refuseBucket(query.bucketName);
        return refusal || { success: true, format, ...(await selectObject(client, input)) };
      } catch (error) {
        return (isAws && explainUnavailable(error)) || failureOf(error, 'S3 Select query failed');
      }
    },
  });
  registerHandlers(requests, queryRequests)(handlers);
}
