import { request } from '../declare.ts';

/** S3 Vectors. */
export const vectorRequests = {
  zavuVectorsListBuckets: request('zavu:vectors:listBuckets', 'reads'),
  zavuVectorsCreateBucket: request('zavu:vectors:createBucket', 'checked'),
  zavuVectorsDeleteBucket: request('zavu:vectors:deleteBucket', 'checked'),
  zavuVectorsListIndexes: request('zavu:vectors:listIndexes', 'reads'),
  zavuVectorsCreateIndex: request('zavu:vectors:createIndex', 'checked'),
  zavuVectorsDeleteIndex: request('zavu:vectors:deleteIndex', 'checked'),
  zavuVectorsListVectors: request('zavu:vectors:listVectors', 'reads'),
  zavuVectorsGet: request('zavu:vectors:get', 'reads'),
  zavuVectorsPut: request('zavu:vectors:put', 'checked'),
  zavuVectorsDelete: request('zavu:vectors:delete', 'checked'),
  zavuVectorsQuery: request('zavu:vectors:query', 'reads'),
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
  zavuVectorsStats: request('zavu:vectors:stats', 'reads'),
  zavuVectorsEstimateCost: request('zavu:vectors:estimateCost', 'reads'),
};
