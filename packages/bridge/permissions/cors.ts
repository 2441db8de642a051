import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';

/** Which web pages may use a bucket from a browser, by the names that S3 gives it. */
export interface CorsRule {
  ID?: string | undefined;
  AllowedHeaders?: string[] | undefined;
  AllowedMethods: string[] | undefined;
  AllowedOrigins: string[] | undefined;
  ExposeHeaders?: string[] | undefined;
  MaxAgeSeconds?: number | undefined;
}

export const corsRequests = {
  getBucketCors: request<{ bucketName: string }, Answer<{ rules: CorsRule[] }>>('getBucketCors', 'reads'),
  putBucketCors: request<{ bucketName: string; rules: CorsRule[] }, Answer>('putBucketCors', 'changes'),
  deleteBucketCors: request<{ bucketName: string }, Answer>('deleteBucketCors', 'changes'),
};
