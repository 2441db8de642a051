/*
 * Finds or makes the two Bedrock resources that lead from a folder to its vectors: first the
 * knowledge base, which needs the ARN of a finished index, then the data source, which needs the
 * id of that knowledge base. Both go the same way: list every page, look for the name, create if
 * it is missing, poll until Bedrock has finished, and check that the result points to the expected
 * index or folder. Nothing is remembered between calls. What Bedrock lists is the only record, and
 * so a repeated call goes on where a failed one stopped.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { BedrockAgent } from '@aws-sdk/client-bedrock-agent';
import { embeddingModels } from '@corvane/bridge/workbench/embeddingModels.ts';
import type { PrefixKnowledgeBase } from '@corvane/bridge/workbench/knowledgeBases.ts';
import { collectPages } from '../../async/collectPages.ts';
import { codedError } from '../../errors/codedError.ts';
import { partitionOf } from '../../s3/partitionOf.ts';
import type { KnowledgeBaseClients } from './knowledgeBaseClients.ts';
import { findUsers, listKnowledgeBases } from './readKnowledgeBases.ts';

/** Makes a knowledge base unless it is there, and answers its id once it is ready. */
export async function ensureKnowledgeBase(
  clients: KnowledgeBaseClients,
  { name, roleArn, modelId }: PrefixKnowledgeBase,
  indexArn: string,
): Promise<string> {
  const { bedrock, region } = clients;
  // Every page is needed twice over: to find the name, and to find another user of the index. A
  // base missed here could be made a second time.
  const bases = await collectAll(async (token) => {
    const page = await bedrock((client) => listKnowledgeBases(client, token, undefined));
    return { NextToken: page.nextToken, items: page.knowledgeBases };
  });
  let id = bases.find((base) => base.name === name)?.id;
  if (!id) {
    // Answers of the one would be found among those of the other.
    const [user] = await bedrock((client) => findUsers(client, bases, indexArn));
    if (user)
      throw codedError('IndexInUse', `Its index belongs to ${user.name} already. Choose another name.`);
    // `ensureIndex` takes the same first entry for the index. The two must agree, or the vectors
    // would not fit into it.
    const [dimensions] = embeddingModels[modelId].dimensions;
    const { knowledgeBase } = await bedrock((client) =>
      client.createKnowledgeBase({
        name,
        roleArn,
        knowledgeBaseConfiguration: {
          type: 'VECTOR',
          vectorKnowledgeBaseConfiguration: {
            embeddingModelArn: `arn:${partitionOf(region)}:bedrock:${region}::foundation-model/${modelId}`,
            // No other model lets itself be told how long its vectors are to be.
            ...(modelId === 'amazon.titan-embed-text-v2:0' && {
              embeddingModelConfiguration: { bedrockEmbeddingModelConfiguration: { dimensions } },
            }),
          },
        },
        storageConfiguration: { type: 'S3_VECTORS', s3VectorsConfiguration: { indexArn } },
      }),
    );
    id = knowledgeBase!.knowledgeBaseId!;
  }
  // Also for one that was found, since an earlier try may have left it while it was still being
  // created.
  const base = await untilReady(clients, async (client) => {
    const { knowledgeBase } = await client.getKnowledgeBase({ knowledgeBaseId: id });
    return knowledgeBase!;
  });
  // Matters for a base found by its name alone, which may have been made with another index.
  if (base.storageConfiguration?.s3VectorsConfiguration?.indexArn !== indexArn)
    throw codedError(
      'KnowledgeBaseDoesNotFit',
      'There is one of this name that keeps its vectors elsewhere. Choose another name.',
    );
  return id;
}

/** Lets a knowledge base learn from a folder unless it does, and answers the id of that data source once it is ready. */
export async function ensureDataSource(
  clients: KnowledgeBaseClients,
  { bucketName, prefix }: PrefixKnowledgeBase,
  knowledgeBaseId: string,
): Promise<string> {
  const { bedrock, region } = clients;
  // The name is the key by which a later try finds the source again, so a change to how it is
  // formed would make a second source for the same folder.
  const name = sourceNameOf(`${bucketName}/${prefix}`);
  const sources = await collectAll(async (nextToken) => {
    const wanted = { knowledgeBaseId, nextToken, maxResults: 100 };
    const page = await bedrock((client) => client.listDataSources(wanted));
    return { NextToken: page.nextToken, items: page.dataSourceSummaries };
  });
  let id = sources.find((source) => source.name === name)?.dataSourceId;
  if (!id) {
    // Without a prefix the whole bucket is read, and the list is left out instead of holding an
    // empty string.
    const s3Configuration = {
      bucketArn: `arn:${partitionOf(region)}:s3:::${bucketName}`,
      ...(prefix && { inclusionPrefixes: [prefix] }),
    };
    const dataSourceConfiguration = { type: 'S3' as const, s3Configuration };
    const { dataSource } = await bedrock((client) =>
      client.createDataSource({ knowledgeBaseId, name, dataSourceConfiguration }),
    );
    id = dataSource!.dataSourceId!;
  }
  const source = await untilReady(clients, async (client) => {
    const { dataSource } = await client.getDataSource({ knowledgeBaseId, dataSourceId: id });
    return dataSource!;
  });
  const { inclusionPrefixes } = source.dataSourceConfiguration?.s3Configuration ?? {};
  // Different folders can share a name: `a_b/` and `a-b/` in one bucket both end in `a-b`. The
  // prefix tells them apart, and a missing list counts as the whole bucket.
  if ((inclusionPrefixes?.[0] ?? '') !== prefix)
    throw codedError('DataSourceDoesNotFit', `There is one named ${name} for another folder.`);
  return id;
}

/**
 * Walks through all pages and keeps the items. A token that comes back twice is treated as an
 * error, since the listing would not end.
 */
const collectAll = async <Item>(list: Parameters<typeof collectPages<Item>>[0]['list']) =>
  (await collectPages({ list, repeated: 'Bedrock returned a repeated pagination token' })).items;

/** Bedrock takes letters and digits, with a hyphen between some. */
const sourceNameOf = (folder: string) =>
  folder
    .replace(/[^a-z\d]+/gi, '-')
    .slice(0, 100)
    .replace(/^-|-$/g, '');

/** In milliseconds. */
const longestWait = 10 * 60_000;

/**
 * What a knowledge base and a data source have in common, so that one loop can wait for either.
 */
interface Resource {
  status: string | undefined;
  failureReasons?: string[] | undefined;
}

/** Each step needs the one before to be finished, not only begun. */
async function untilReady<Found extends Resource>(
  { bedrock, pause }: KnowledgeBaseClients,
  look: (client: BedrockAgent) => Promise<Found>,
): Promise<Found> {
  // Counts the pauses, not the time the requests take. With a pause of 3000 it looks up to 201
  // times, at 0, 3000 and so on to 600000. At least 1 is added each round, so that a pause of 0
  // still comes to an end.
  for (let waited = 0; waited <= longestWait; waited += Math.max(pause, 1)) {
    const found = await bedrock(look);
    const { status = '', failureReasons = [] } = found;
    // A finished knowledge base is ACTIVE, a finished data source AVAILABLE.
    if (status === 'ACTIVE' || status === 'AVAILABLE') return found;
    // Waiting would not help in any other state, so it fails at once, with the status as the code
    // and Bedrock's reasons as the message.
    if (status !== 'CREATING' && status !== 'UPDATING')
      throw codedError(status, failureReasons.join(' ') || `Bedrock reports it as ${status}.`);
    await sleep(pause);
  }
  // Nothing is undone here: the next try finds the resource by its name and waits for it again.
  throw codedError('NotReadyYet', 'Bedrock has not finished it within ten minutes.');
}
