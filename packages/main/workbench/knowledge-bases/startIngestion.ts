import type { BedrockAgent } from '@aws-sdk/client-bedrock-agent';
import type { SourceAddress } from '@corvane/bridge/workbench/knowledgeBases.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { listIngestionJobs } from './readKnowledgeBases.ts';

/** Begins to read what has changed in a data source. Where that goes on already, it is that ingestion. */
export async function startIngestion(
  client: BedrockAgent,
  source: SourceAddress,
): Promise<{ ingestionJobId: string; wasRunning: boolean }> {
  const { knowledgeBaseId, dataSourceId } = source;
  try {
    const { ingestionJob } = await client.startIngestionJob({ knowledgeBaseId, dataSourceId });
    return { ingestionJobId: ingestionJob!.ingestionJobId!, wasRunning: false };
  } catch (error) {
    if (!hasCode(error, 'ConflictException')) throw error;
    const { ingestionJobs } = await listIngestionJobs(client, source, undefined);
    const running = ingestionJobs.find(({ status = '' }) => ['STARTING', 'IN_PROGRESS'].includes(status));
    // Another one of the same knowledge base may hold it up.
    if (!running) throw error;
    return { ingestionJobId: running.id, wasRunning: true };
  }
}
