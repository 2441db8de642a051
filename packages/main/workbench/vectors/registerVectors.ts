/*
 * Connects the window's requests about S3 Vectors with the functions that read, search and change.
 * Reads go through `answer`, with a client for the request's region. Changes go through `change`,
 * which hands the operation, its resource and the user's confirmation to `recordedChange` and does
 * the work with `ask`. The same `ask` goes to the transfers, which register the three requests
 * about files themselves.
 */
import type { S3Vectors } from '@aws-sdk/client-s3vectors';
import { isEmbeddingModel } from '@corvane/bridge/workbench/embeddingModels.ts';
import { type IndexAddress, vectorRequests } from '@corvane/bridge/workbench/vectors.ts';
import type { RequestRegistry } from '@corvane/shell';
import { type BackgroundWork, type QueryServices, serviceAsker } from '../../connections/index.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, isText, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { replaceSeen, type WholeSetting } from '../../s3/settings/replaceSeen.ts';
import { answerInRegion } from '../answerInRegion.ts';
import type { Workbench } from '../mutationGuard.ts';
import { recordedChange } from '../recordedChange.ts';
import { createIndex, createVectorBucket, deleteIndex, deleteVectorBucket } from './changeIndexes.ts';
import { deleteVectors, putVectors } from './changeVectors.ts';
import { embedText } from './embedText.ts';
import { estimateCost } from './estimateCost.ts';
import { listIndexes, listVectorBuckets, readIndexShape, readIndexStats } from './readIndexes.ts';
import { getVectors, listVectors, queryVectors } from './readVectors.ts';
import { registerVectorTransfers } from './transfer/registerVectorTransfers.ts';
import type { VectorTransferServices } from './transfer/vectorTransfers.ts';
import { addTags, listTags, removeTags } from './vectorTags.ts';

/**
 * `workbench` is for the recorded changes. `work` is not used in this module but handed on, as the
 * transfers register themselves there.
 */
interface VectorServices extends QueryServices, VectorTransferServices {
  workbench: Workbench;
  work: Pick<BackgroundWork, 'register'>;
}

/**
 * These three are answered by `registerVectorTransfers`, so they are taken out here and `topic`
 * keeps the rest. Another request that the transfers shall answer has to be taken out as well, or
 * `handlers` would need an entry for it.
 */
const { zavuVectorsChooseImportFile, zavuVectorsImport, zavuVectorsExport, ...topic } = vectorRequests;

/** Answers what the window asks of S3 Vectors, which keeps numbers that stand for what texts and pictures are about. */
export function registerVectors(requests: RequestRegistry, services: VectorServices): void {
  // The import stands inside the function, so loading this module does not load the SDK. The
  // `import type` above leaves nothing behind at run time.
  const getClient = services.clients.serviceClients(
    'S3 Vectors',
    async () => (await import('@aws-sdk/client-s3vectors')).S3Vectors,
  );
  const ask = serviceAsker(services, getClient, 'Region is required for S3 Vectors');
  const answer = answerInRegion('S3 Vectors', ask);
  // A search by text needs a second service: a model turns the text into a vector before S3
  // Vectors can compare it.
  const getModels = services.clients.serviceClients(
    'Amazon Bedrock',
    async () => (await import('@aws-sdk/client-bedrock-runtime')).BedrockRuntime,
  );
  const askModels = serviceAsker(services, getModels, 'Region is required for Amazon Bedrock');

  // What each change brings besides its own fields. Handlers split off what they need and pass the
  // rest on as this.
  interface Asked {
    region: string;
    confirm: boolean;
  }

  /** Makes a change that the user has confirmed. The audit log has the operation and what it was about. */
  const change = (
    operation: string,
    resource: string,
    { region, confirm }: Asked,
    make: (client: S3Vectors) => Promise<void>,
  ) =>
    recordedChange(services.workbench, {
      operation,
      resource,
      confirm,
      // The work has nothing to tell, so the answer is an empty object. An error from `ask` is not
      // caught here and reaches `recordedChange`.
      async make() {
        await ask(region, make);
        return {};
      },
    });
  // Bucket `docs` and index `faq` give `docs/faq`, the resource under which a change to an index
  // is recorded.
  const nameOf = ({ bucketName, indexName }: IndexAddress) => `${bucketName}/${indexName}`;

  // Loads the policy module on first use, and lends the setting of one bucket to `work`. Later
  // calls get the module that is loaded already.
  const withPolicy = async <Result>(
    client: S3Vectors,
    bucketName: string,
    work: (policy: WholeSetting<string | null>) => Promise<Result>,
  ) => {
    const { vectorPolicy } = await import('./vectorPolicy.ts');
    return await work(vectorPolicy(client, bucketName));
  };
  // Putting and deleting a policy both end here, as deleting is wanting null. `seen` is the policy
  // that the caller goes by, and `replaceSeen` gets it together with the wanted one.
  const replacePolicy = (
    { bucketName, seen, ...asked }: Asked & { bucketName: string; seen: string | null },
    wanted: string | null,
  ) =>
    change('Change vector bucket policy', bucketName, asked, async (client) => {
      // Null is a value of its own here: as `seen` it says that there was no policy, as `wanted`
      // that there shall be none. The check is needed at run time, as the types say nothing about
      // what the window really sends.
      const isKnown = (policy: unknown) => policy === null || isText(policy);
      requireInput(isKnown(seen) && isKnown(wanted), 'A policy must be a text, or null for none');
      await withPolicy(client, bucketName, (policy) => replaceSeen(policy, () => ({ seen, wanted })));
    });

  const handlers = logged<typeof topic>({
    zavuVectorsListBuckets: ({ region, nextToken }) =>
      answer(region, (client) => listVectorBuckets(client, nextToken)),
    zavuVectorsListIndexes: ({ region, bucketName, nextToken }) =>
      answer(region, (client) => listIndexes(client, bucketName, nextToken)),
    zavuVectorsStats: (index) => answer(index.region, (client) => readIndexStats(client, index)),
    zavuVectorsListVectors: ({ nextToken, ...index }) =>
      answer(index.region, (client) => listVectors(client, index, nextToken)),
    zavuVectorsGet: ({ keys, ...index }) => answer(index.region, (client) => getVectors(client, index, keys)),
    zavuVectorsQuery: (query) => answer(query.region, (client) => queryVectors(client, query)),
    zavuVectorsQueryText: ({ text, modelId, ...query }) =>
      answer(query.region, async (client) => {
        // Both checks come first, so a missing text or an unknown model costs no request to either
        // service.
        requireInput(isFilled(text), 'What to look for is missing');
        requireInput(isEmbeddingModel(modelId), 'This model is not known here');
        // A query vector must have as many numbers as the index has dimensions, so the shape is
        // read before the model is asked.
        const { dimension } = await readIndexShape(client, query);
        // The model is asked in the region of the index; there is no other region to choose in the
        // request.
        const vector = await askModels(query.region, (models) => embedText(models, modelId, text, dimension));
        // `query` still holds the address, `topK` and `filter`; with the vector added, it is the
        // same as a search by numbers.
        return await queryVectors(client, { ...query, vector });
      }),
    zavuVectorsEstimateCost: (index) => answer(index.region, (client) => estimateCost(client, index, index)),

    zavuVectorsCreateBucket: ({ bucketName, kmsKeyArn, ...asked }) =>
      change('Create vector bucket', bucketName, asked, (client) =>
        createVectorBucket(client, bucketName, kmsKeyArn),
      ),
    zavuVectorsDeleteBucket: ({ bucketName, ...asked }) =>
      change('Delete vector bucket', bucketName, asked, (client) => deleteVectorBucket(client, bucketName)),
    zavuVectorsCreateIndex: (index) =>
      change('Create vector index', nameOf(index), index, (client) => createIndex(client, index, index)),
    zavuVectorsDeleteIndex: (index) =>
      change('Delete vector index', nameOf(index), index, (client) => deleteIndex(client, index)),
    // The vectors are split off, and the rest serves three times: for the name in the record, for
    // region and confirmation, and as the address. The vectors themselves are not part of what is
    // recorded.
    zavuVectorsPut: ({ vectors, ...index }) =>
      change('Put vectors', nameOf(index), index, (client) => putVectors(client, index, vectors)),
    zavuVectorsDelete: ({ keys, ...index }) =>
      change('Delete vectors', nameOf(index), index, (client) => deleteVectors(client, index, keys)),

    // Tags belong to an ARN and not to a pair of names. So the region comes separately, and
    // changes to tags are recorded under the ARN.
    zavuVectorsListTags: ({ region, resourceArn }) =>
      answer(region, (client) => listTags(client, resourceArn)),
    zavuVectorsTag: ({ resourceArn, tags, ...asked }) =>
      change('Tag vectors', resourceArn, asked, (client) => addTags(client, resourceArn, tags)),
    zavuVectorsUntag: ({ resourceArn, keys, ...asked }) =>
      change('Untag vectors', resourceArn, asked, (client) => removeTags(client, resourceArn, keys)),

    // Reads through the same setting that `replacePolicy` changes, so the policy has the form in
    // which it is expected back as `seen`.
    zavuVectorsGetPolicy: ({ region, bucketName }) =>
      answer(region, async (client) => ({
        policy: await withPolicy(client, bucketName, ({ read }) => read()),
      })),
    zavuVectorsPutPolicy: ({ policy, ...bucket }) => replacePolicy(bucket, policy),
    zavuVectorsDeletePolicy: (bucket) => replacePolicy(bucket, null),
  });
  registerHandlers(requests, topic)(handlers);
  // The transfers get `ask` and not `answer`, as they wrap their results and errors themselves.
  registerVectorTransfers(requests, services, ask);
}
