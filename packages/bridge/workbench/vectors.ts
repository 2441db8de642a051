import type { CountedRun } from '../bucket-settings/bulk.ts';
import type { Tag } from '../bucket-settings/tags.ts';
import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { EmbeddingModelId } from './embeddingModels.ts';
import type { PageAnswer, PageRequest } from './pages.ts';

/** Times are ISO texts. */
interface VectorBucket {
  name: string;
  arn?: string | undefined;
  createdAt?: string | undefined;
}

type VectorIndex = VectorBucket;

export interface IndexAddress {
  region: string;
  bucketName: string;
  indexName: string;
}

/** What all vectors of an index have in common. It is fixed when the index is made. */
export interface IndexShape {
  /** How many numbers each vector has. */
  dimension: number;
  /** How the distance of two vectors is measured, as in "cosine". */
  distanceMetric: string;
  /** Metadata that a filter cannot ask for. */
  unfilterableKeys: string[];
}

export const MAX_DIMENSION = 4096;
export const MAX_UNFILTERABLE_KEYS = 10;

export interface IndexStats extends IndexShape {
  /** How many vectors there are, or at least are; missing where they may not be listed. */
  vectorCount?: number | undefined;
  hasMoreVectors: boolean;
}

/** The metadata is any JSON that was stored beside the vector. */
export interface StoredVector {
  key: string;
  metadata?: unknown;
  /** Some of its numbers have more digits than JavaScript keeps, and are texts here. */
  hasLongNumbers?: true | undefined;
}

interface Query extends IndexAddress {
  /** How many vectors are wanted; 10 unless given. */
  topK?: number | undefined;
  /** Only vectors with such metadata, in the filter language of S3 Vectors. */
  filter?: Record<string, unknown> | undefined;
}

export interface VectorQuery extends Query {
  vector: number[];
}

export interface TextQuery extends Query {
  /** A question, or what else the texts that are looked for are about. */
  text: string;
  /** The model that has made the vectors of the index. Another one would find anything. */
  modelId: EmbeddingModelId;
}

/** The nearest come first. */
export interface FoundVectors {
  vectors: (StoredVector & { distance?: number | undefined })[];
  distanceMetric: string;
}

/** What an index costs at most, in US dollars by the prices of us-east-1. */
export interface VectorCost {
  vectorCount: number;
  /** On average, with the metadata. */
  bytesPerVector: number;
  storagePerMonth: number;
  queriesPerMonth: number;
  /** To put all vectors into an index once. */
  writtenOnce: number;
}

/** What the user has been asked. Without it, nothing is changed. */
interface Confirmed {
  confirm: boolean;
}

interface BucketAddress {
  region: string;
  bucketName: string;
}

/** A vector bucket, or an index. */
export interface VectorResource {
  region: string;
  resourceArn: string;
}

/** A policy in place of the one that was `seen`; `null` stands for none. */
type SeenPolicy = BucketAddress & Confirmed & { seen: string | null };

/** A file of JSON lines, as it was looked through for an index. */
export interface ImportFile {
  path: string;
  bytes: number;
  /** How many of its lines the index would take. */
  vectorCount: number;
  faultCount: number;
  /** The first of the others, with the reasons. */
  faults: { line: number; reason: string }[];
}

/** S3 Vectors. */
export const vectorRequests = {
  zavuVectorsListBuckets: request<PageRequest, PageAnswer<{ buckets: VectorBucket[] }>>(
    'zavu:vectors:listBuckets',
    'reads',
  ),
  /** Its encryption cannot be changed later; without a key of the user's, S3 has one. */
  zavuVectorsCreateBucket: request<BucketAddress & Confirmed & { kmsKeyArn?: string | undefined }, Answer>(
    'zavu:vectors:createBucket',
    'checked',
  ),
  /** Fails for one that has indexes. */
  zavuVectorsDeleteBucket: request<BucketAddress & Confirmed, Answer>('zavu:vectors:deleteBucket', 'checked'),
  zavuVectorsListIndexes: request<
    PageRequest & { bucketName: string },
    PageAnswer<{ indexes: VectorIndex[] }>
  >('zavu:vectors:listIndexes', 'reads'),
  zavuVectorsCreateIndex: request<IndexAddress & IndexShape & Confirmed, Answer>(
    'zavu:vectors:createIndex',
    'checked',
  ),
  /** Also its vectors are gone then, for good. */
  zavuVectorsDeleteIndex: request<IndexAddress & Confirmed, Answer>('zavu:vectors:deleteIndex', 'checked'),
  zavuVectorsListVectors: request<PageRequest & IndexAddress, PageAnswer<{ vectors: StoredVector[] }>>(
    'zavu:vectors:listVectors',
    'reads',
  ),
  /** Answers with those that there are, with their numbers. */
  zavuVectorsGet: request<
    IndexAddress & { keys: string[] },
    Answer<{ vectors: (StoredVector & { values: number[] })[] }>
  >('zavu:vectors:get', 'reads'),
  /** Takes the place of what has the same keys. */
  zavuVectorsPut: request<
    IndexAddress & Confirmed & { vectors: (Pick<StoredVector, 'key' | 'metadata'> & { values: number[] })[] },
    Answer
  >('zavu:vectors:put', 'checked'),
  zavuVectorsDelete: request<IndexAddress & Confirmed & { keys: string[] }, Answer>(
    'zavu:vectors:delete',
    'checked',
  ),
  zavuVectorsQuery: request<VectorQuery, Answer<FoundVectors>>('zavu:vectors:query', 'reads'),
  zavuVectorsQueryText: request<TextQuery, Answer<FoundVectors>>('zavu:vectors:queryText', 'reads'),
  /** Lets the user choose a file, and looks through all of it. `null` when he chooses none. */
  zavuVectorsChooseImportFile: request<IndexAddress & CountedRun, Answer<{ file: ImportFile | null }>>(
    'zavu:vectors:chooseImportFile',
    'reads',
  ),
  /** Puts all vectors of a file into an index, or none when one of its lines is wrong. */
  zavuVectorsImport: request<
    IndexAddress & Confirmed & CountedRun & { path: string },
    Answer<{ vectorCount: number }>
  >('zavu:vectors:import', 'checked'),
  /** Writes all vectors into a file that the user chooses. `null` when he chooses none. */
  zavuVectorsExport: request<
    IndexAddress & CountedRun,
    Answer<{ file: { path: string; vectorCount: number; bytes: number } | null }>
  >('zavu:vectors:export', 'reads'),
  zavuVectorsListTags: request<VectorResource, Answer<{ tags: Tag[] }>>('zavu:vectors:listTags', 'reads'),
  /** Adds these, or gives them other values. All others stay. */
  zavuVectorsTag: request<VectorResource & Confirmed & { tags: readonly Tag[] }, Answer>(
    'zavu:vectors:tag',
    'checked',
  ),
  zavuVectorsUntag: request<VectorResource & Confirmed & { keys: string[] }, Answer>(
    'zavu:vectors:untag',
    'checked',
  ),
  zavuVectorsGetPolicy: request<BucketAddress, Answer<{ policy: string | null }>>(
    'zavu:vectors:getPolicy',
    'reads',
  ),
  zavuVectorsPutPolicy: request<SeenPolicy & { policy: string }, Answer>('zavu:vectors:putPolicy', 'checked'),
  zavuVectorsDeletePolicy: request<SeenPolicy, Answer>('zavu:vectors:deletePolicy', 'checked'),
  zavuVectorsStats: request<IndexAddress, Answer<IndexStats>>('zavu:vectors:stats', 'reads'),
  /** For as many vectors as could be counted, unless a number is given. */
  zavuVectorsEstimateCost: request<
    IndexAddress & { vectorCount?: number | undefined; queriesPerMonth: number },
    Answer<VectorCost>
  >('zavu:vectors:estimateCost', 'reads'),
};
