/*
 * Describes the costs of vector operations and of knowledge bases. These lines carry no dollar
 * amounts, only explanations into which the known counts and sizes are written. Creating and
 * syncing a knowledge base share one function, and the monthly storage line is built in one place
 * for imports and knowledge bases alike.
 */
import { type BillableCostLine, type CostRules, usageDependent } from './estimate.ts';
import { finiteNonNegative, inMiB } from './numbers.ts';

/** What vectors cost, and the knowledge bases that are made of them. */
export const vectorCosts = {
  's3-vector-query': ({ usage }) => [
    usageDependent(
      'Bedrock text embedding',
      `${finiteNonNegative(usage.textCharacters)?.toLocaleString() ?? 'Unknown'} input characters; model price and tokenization vary by Region.`,
    ),
    usageDependent(
      'S3 Vectors query',
      'Charged from data processed and API usage; index size and filtering determine the final amount.',
    ),
  ],
  's3-vector-raw-query': ({ usage }) => [
    usageDependent(
      'S3 Vectors query',
      `${finiteNonNegative(usage.requestCount) ?? 1} QueryVectors request(s); charged per request plus data processed, which grows with index size.`,
    ),
  ],
  's3-vector-import': ({ usage }) => {
    // The fallback has to fit before "vector(s)" in the explanation, giving "Unknown number of
    // vector(s)". A count of 0 is written as 0.
    const vectors = finiteNonNegative(usage.objectCount)?.toLocaleString() ?? 'Unknown number of';
    const bytes = finiteNonNegative(usage.bytes);
    // The size is left out of the sentence when it is unknown: 3,145,728 bytes give " from a 3.0
    // MiB JSONL file", with the leading space that joins it to the text before.
    const file = bytes === undefined ? '' : ` from a ${inMiB(bytes)} MiB JSONL file`;
    return [
      {
        label: 'PutVectors upload',
        cadence: 'one-time',
        explanation: `${vectors} vector(s)${file}; charged per logical GB uploaded (float32 data, key, and metadata), which is usually smaller than the text file.`,
      },
      vectorStorage(
        "New vectors add to the index's monthly storage; existing keys are overwritten rather than duplicated.",
      ),
    ];
  },
  's3-vector-export': () => [
    usageDependent(
      'ListVectors requests',
      'One request per page of up to 500 vectors with data and metadata; large indexes need many requests.',
    ),
  ],
  'bedrock-kb-create': ingestion,
  'bedrock-kb-sync': ingestion,
} satisfies CostRules;

/**
 * Takes no usage, so the answer is the same for each request, whatever its size.
 */
function ingestion(): BillableCostLine[] {
  return [
    usageDependent(
      'Ingestion and embeddings',
      'Depends on source bytes/chunks, selected embedding model, parsing, and vector-store operations.',
    ),
    vectorStorage('Recurring amount depends on the configured vector store and indexed data size.'),
  ];
}

/**
 * Monthly because stored vectors go on being charged, and without an amount because the stored
 * size is not known here.
 */
function vectorStorage(explanation: string): BillableCostLine {
  return { label: 'Vector storage', cadence: 'monthly', explanation };
}
