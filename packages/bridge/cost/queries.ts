import { request } from '../declare.ts';

/** Queries of a single object with S3 Select. */
export const queryRequests = {
  getObjectInfo: request('getObjectInfo', 'reads'),
  s3Select: request('s3Select', 'reads'),
};
