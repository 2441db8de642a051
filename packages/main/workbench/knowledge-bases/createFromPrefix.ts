import type { IngestionAddress, PrefixKnowledgeBase } from '@corvane/bridge/workbench/knowledgeBases.ts';
import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { ensureIndex, ensureVectorBucket } from './ensureIndex.ts';
import { ensureDataSource, ensureKnowledgeBase } from './ensureKnowledgeBase.ts';
import type { KnowledgeBaseClients } from './knowledgeBaseClients.ts';
import { startIngestion } from './startIngestion.ts';

/**
 * Makes a knowledge base of a folder, and begins to read the folder. What is there already, as it is after a try that has failed
 * halfway, is used. A failure says what there is by then.
 */
export async function createFromPrefix(
  clients: KnowledgeBaseClients,
  wanted: PrefixKnowledgeBase,
): Promise<IngestionAddress> {
  const made: string[] = [];
  const step = async <Result>(name: string, work: () => Promise<Result>) => {
    try {
      const result = await work();
      made.push(name);
      return result;
    } catch (error) {
      const there =
        made.length > 0
          ? ` These are there already: ${made.join(', ')}. Begin again to go on from there.`
          : '';
      const reason = messageOf(error) || 'AWS gave no reason.';
      throw codedError(extractAwsErrorCode(error), `Not made: ${name}. ${reason}${there}`);
    }
  };
  const { name, vectorBucketName } = wanted;
  const indexName = indexNameOf(name);
  await step(`vector bucket ${vectorBucketName}`, () => ensureVectorBucket(clients, vectorBucketName));
  const indexArn = await step(`index ${indexName}`, () => ensureIndex(clients, wanted, indexName));
  const knowledgeBaseId = await step(`knowledge base ${name}`, () =>
    ensureKnowledgeBase(clients, wanted, indexArn),
  );
  const dataSourceId = await step('data source', () => ensureDataSource(clients, wanted, knowledgeBaseId));
  const source = { region: clients.region, knowledgeBaseId, dataSourceId };
  const { ingestionJobId } = await step('ingestion', () =>
    clients.bedrock((client) => startIngestion(client, source)),
  );
  return { ...source, ingestionJobId, bucketName: vectorBucketName, indexName };
}

/** The index of a knowledge base is called like it, as far as S3 Vectors takes the name. */
function indexNameOf(name: string): string {
  const plain = name.toLowerCase().replaceAll('_', '-').slice(0, 63).replace(/-$/, '');
  return plain.length < 3 ? `${plain}-texts` : plain;
}
