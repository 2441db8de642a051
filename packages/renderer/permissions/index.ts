export { useGetBucketAcl } from './acl/useGetBucketAcl.ts';
export { usePolicyHistory, usePutBucketPolicy } from './bucket-policy/bucketPolicyChanges.ts';
export { useGetBucketPolicy } from './bucket-policy/useGetBucketPolicy.ts';
export { useBucketCors } from './cors/useBucketCors.ts';
export { PermissionsPanel } from './inspector/PermissionsPanel.tsx';
export { useGetPublicAccessBlock } from './public-access-block/useGetPublicAccessBlock.ts';
export { LazyPolicyWorkspace } from './workspace/LazyPolicyWorkspace.tsx';
