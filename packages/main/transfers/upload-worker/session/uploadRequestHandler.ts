import { clientNetworkConfig, type WorkerCredentials } from '../../../connections/index.ts';

type Handler = Pick<
  NonNullable<ReturnType<typeof clientNetworkConfig>['requestHandler']>,
  'metadata' | 'handle' | 'updateHttpClientConfig' | 'httpHandlerConfigs' | 'destroy'
>;

/** In milliseconds. A computer that slept finds such connections. */
const longestStandstill = 30_000;

/**
 * Gives up a connection on which nothing moves, so that the request is repeated. What belongs to a multipart upload
 * looks after itself: joining the parts takes some servers minutes, in which they say nothing.
 */
export function uploadRequestHandler(options: WorkerCredentials['networkOptions']): Handler {
  const impatient = clientNetworkConfig(options, { socketTimeout: longestStandstill }).requestHandler!;
  const patient = clientNetworkConfig(options).requestHandler!;
  const handlerFor = ({ query }: Parameters<Handler['handle']>[0]) =>
    query?.uploadId === undefined ? impatient : patient;
  return {
    metadata: impatient.metadata,
    handle: (request, handlerOptions) => handlerFor(request).handle(request, handlerOptions),
    updateHttpClientConfig(key, value) {
      impatient.updateHttpClientConfig(key, value);
      patient.updateHttpClientConfig(key, value);
    },
    httpHandlerConfigs: () => impatient.httpHandlerConfigs(),
    destroy() {
      impatient.destroy();
      patient.destroy();
    },
  };
}
