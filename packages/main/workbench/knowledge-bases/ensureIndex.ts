import { embeddingModels } from '@corvane/bridge/workbench/embeddingModels.ts';
import type { PrefixKnowledgeBase } from '@corvane/bridge/workbench/knowledgeBases.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import type { KnowledgeBaseClients } from './knowledgeBaseClients.ts';

/** Bedrock keeps each text in these, and much that only it reads. As metadata that filters can ask for, most would be too long. */
const unfilterableKeys = ['AMAZON_BEDROCK_TEXT', 'AMAZON_BEDROCK_METADATA'];

export async function ensureVectorBucket({ vectors }: KnowledgeBaseClients, vectorBucketName: string) {
  await vectors((client) => client.createVectorBucket({ vectorBucketName })).catch(unlessThere);
}

/** For what somebody has made before. */
function unlessThere(error: unknown): void {
  if (!hasCode(error, 'ConflictException')) throw error;
}

/** Makes the index of a knowledge base, and answers its ARN. */
export async function ensureIndex(
  { vectors }: KnowledgeBaseClients,
  { vectorBucketName, modelId }: PrefixKnowledgeBase,
  indexName: string,
): Promise<string> {
  const address = { vectorBucketName, indexName };
  const [dimension] = embeddingModels[modelId].dimensions;
  const wanted = { dataType: 'float32', dimension, distanceMetric: 'cosine' } as const;
  const metadataConfiguration = { nonFilterableMetadataKeys: unfilterableKeys };
  await vectors((client) => client.createIndex({ ...address, ...wanted, metadataConfiguration })).catch(
    unlessThere,
  );
  const { index } = await vectors((client) => client.getIndex(address));
  const { nonFilterableMetadataKeys: keys = [] } = index?.metadataConfiguration ?? {};
  if (index?.dimension !== dimension || !unfilterableKeys.every((key) => keys.includes(key)))
    throw codedError(
      'IndexDoesNotFit',
      `The index ${indexName} is there, but made for something else. Choose another name or another vector bucket.`,
    );
  return index.indexArn!;
}
