import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { PageAnswer, PageRequest } from './pages.ts';

/** Times are ISO texts. */
export interface VectorBucket {
  name: string;
  arn?: string | undefined;
  createdAt?: string | undefined;
}

export type VectorIndex = VectorBucket;

export interface IndexAddress {
  region: string;
  bucketName: string;
  indexName: string;
}

/** What all vectors of an index have in common. */
export interface IndexStats {
  /** How many numbers each vector has. */
  dimension: number;
  /** How the distance of two vectors is measured, as in "cosine". */
  distanceMetric: string;
  /** Metadata that a filter cannot ask for. */
  unfilterableKeys: string[];
  /** How many vectors there are, or at least are; missing where they may not be listed. */
  vectorCount?: number | undefined;
  hasMoreVectors: boolean;
}

/** The metadata is any JSON that was stored beside the vector. */
export interface StoredVector {
  key: string;
  metadata?: unknown;
}

export interface VectorQuery extends IndexAddress {
  vector: number[];
  /** How many vectors are wanted; 10 unless given. */
  topK?: number | undefined;
  /** Only vectors with such metadata, in the filter language of S3 Vectors. */
  filter?: Record<string, unknown> | undefined;
}

/** S3 Vectors. */
export const vectorRequests = {
  zavuVectorsListBuckets: request<PageRequest, PageAnswer<{ buckets: VectorBucket[] }>>(
    'zavu:vectors:listBuckets',
    'reads',
  ),
  zavuVectorsCreateBucket: request('zavu:vectors:createBucket', 'checked'),
  zavuVectorsDeleteBucket: request('zavu:vectors:deleteBucket', 'checked'),
  zavuVectorsListIndexes: request<
    PageRequest & { bucketName: string },
    PageAnswer<{ indexes: VectorIndex[] }>
  >('zavu:vectors:listIndexes', 'reads'),
  zavuVectorsCreateIndex: request('zavu:vectors:createIndex', 'checked'),
  zavuVectorsDeleteIndex: request('zavu:vectors:deleteIndex', 'checked'),
  zavuVectorsListVectors: request<PageRequest & IndexAddress, PageAnswer<{ vectors: StoredVector[] }>>(
    'zavu:vectors:listVectors',
    'reads',
  ),
  /** Answers with those that there are, with their numbers. */
  zavuVectorsGet: request<
    IndexAddress & { keys: string[] },
    Answer<{ vectors: (StoredVector & { values: number[] })[] }>
  >('zavu:vectors:get', 'reads'),
  zavuVectorsPut: request('zavu:vectors:put', 'checked'),
  zavuVectorsDelete: request('zavu:vectors:delete', 'checked'),
  /** The nearest first. */
  zavuVectorsQuery: request<
    VectorQuery,
    Answer<{ vectors: (StoredVector & { distance?: number | undefined })[]; distanceMetric: string }>
  >('zavu:vectors:query', 'reads'),
  zavuVectorsQueryText: request('zavu:vectors:queryText', 'reads'),
  zavuVectorsChooseImportFile: request('zavu:vectors:chooseImportFile', 'reads'),
  zavuVectorsImport: request('zavu:vectors:import', 'checked'),
  zavuVectorsExport: request('zavu:vectors:export', 'reads'),
  zavuVectorsListTags: request('zavu:vectors:listTags', 'reads'),
  zavuVectorsTag: request('zavu:vectors:tag', 'checked'),
  zavuVectorsUntag: request('zavu:vectors:untag', 'checked'),
  zavuVectorsGetPolicy: request('zavu:vectors:getPolicy', 'reads'),
  zavuVectorsPutPolicy: request('zavu:vectors:putPolicy', 'checked'),
  zavuVectorsDeletePolicy: request('zavu:vectors:deletePolicy', 'checked'),
  zavuVectorsStats: request<IndexAddress, Answer<IndexStats>>('zavu:vectors:stats', 'reads'),
  zavuVectorsEstimateCost: request('zavu:vectors:estimateCost', 'reads'),
};
