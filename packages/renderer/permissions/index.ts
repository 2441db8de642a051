export { useBucketCors } from './useBucketCors.ts';
export { useGetBucketAcl } from './useGetBucketAcl.ts';
export { useGetBucketPolicy } from './useGetBucketPolicy.ts';
export { useGetPublicAccessBlock } from './useGetPublicAccessBlock.ts';
