interface EmbeddingModel {
  name: string;
  /** How many numbers its vectors can have, the usual first. */
  dimensions: readonly number[];
}

/** The models of Amazon Bedrock that can make vectors of texts here, by their ids. */
export const embeddingModels = {
  'amazon.titan-embed-text-v2:0': { name: 'Titan Text Embeddings V2', dimensions: [1024, 512, 256] },
  'amazon.titan-embed-text-v1': { name: 'Titan Embeddings G1 - Text', dimensions: [1536] },
  'cohere.embed-english-v3': { name: 'Cohere Embed English', dimensions: [1024] },
  'cohere.embed-multilingual-v3': { name: 'Cohere Embed Multilingual', dimensions: [1024] },
} as const satisfies Record<string, EmbeddingModel>;

export type EmbeddingModelId = keyof typeof embeddingModels;

export function isEmbeddingModel(id: unknown): id is EmbeddingModelId {
  return typeof id === 'string' && Object.hasOwn(embeddingModels, id);
}

/** Whether a model makes vectors of a length. */
export const fitsModel = (id: EmbeddingModelId, dimension: number) =>
  (embeddingModels[id].dimensions as readonly number[]).includes(dimension);
