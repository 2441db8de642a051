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
  /** `seen` are the rules that the user began with. With others by now, nothing is written: "SettingsChanged". */
  putBucketCors: request<{ bucketName: string; rules: CorsRule[]; seen: CorsRule[] }, Answer>(
    'putBucketCors',
    'changes',
  ),
  /** Deletes only the rules that the user has `seen`. With others by now, nothing is deleted: "SettingsChanged". */
  deleteBucketCors: request<{ bucketName: string; seen: CorsRule[] }, Answer>('deleteBucketCors', 'changes'),
};
