import type { BedrockRuntime } from '@aws-sdk/client-bedrock-runtime';
import type { EmbeddingModelId } from '@corvane/bridge/workbench/embeddingModels.ts';
import { isListOf } from '../../requests/inputs.ts';

/** What a model may answer: the vector, or those of several texts. */
interface Embedding {
  embedding?: unknown;
  embeddings?: unknown[];
}

/** Has Bedrock make the vector that stands for what a question is about. */
export async function embedText(
  client: BedrockRuntime,
  modelId: EmbeddingModelId,
  text: string,
  dimension: number,
): Promise<number[]> {
  const { body } = await client.invokeModel({
    modelId,
    contentType: 'application/json',
    accept: 'application/json',
    body: JSON.stringify(questionTo(modelId, text, dimension)),
  });
  const { embedding, embeddings } = JSON.parse(body.transformToString()) as Embedding;
  const vector = embedding ?? embeddings?.[0];
  if (!isListOf(Number.isFinite)(vector)) throw new Error('The model did not answer with a vector.');
  return vector as number[];
}

/** Each maker of models wants to be asked in a way of its own. */
function questionTo(modelId: EmbeddingModelId, text: string, dimensions: number): object {
  if (modelId.startsWith('cohere.')) return { texts: [text], input_type: 'search_query' };
  if (modelId === 'amazon.titan-embed-text-v1') return { inputText: text };
  return { inputText: text, dimensions, normalize: true };
}
