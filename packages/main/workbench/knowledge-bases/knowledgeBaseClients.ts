import type { BedrockAgent } from '@aws-sdk/client-bedrock-agent';
import type { S3Vectors } from '@aws-sdk/client-s3vectors';

/** Asks the services that a knowledge base is made of, all in one Region. */
export interface KnowledgeBaseClients {
  region: string;
  vectors: <Reply>(ask: (client: S3Vectors) => Promise<Reply>) => Promise<Reply>;
  bedrock: <Reply>(ask: (client: BedrockAgent) => Promise<Reply>) => Promise<Reply>;
  /** Milliseconds between two looks whether AWS has finished a step. */
  pause: number;
}
