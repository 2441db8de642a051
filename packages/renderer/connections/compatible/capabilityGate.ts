import {
  AWS_ONLY_CAPABILITIES,
  type AwsOnlyCapability,
  type CompatibleProfile,
  type ProviderCapability,
} from '@corvane/bridge/connections/compatibleEndpoints.ts';

export type CapabilityName = ProviderCapability | AwsOnlyCapability;

/** What the features are called on the screen. */
export const providerCapabilityLabels: Record<CapabilityName, string> = {
  versioning: 'Bucket versioning',
  objectLock: 'Object Lock',
  lifecycle: 'Lifecycle rules',
  cors: 'CORS',
  bucketPolicy: 'Bucket policy',
  acl: 'ACLs',
  tagging: 'Object tagging',
  website: 'Static website hosting',
  storageClasses: 'Storage classes',
  presignedUrls: 'Presigned URLs',
  multipart: 'Multipart upload',
  flexibleChecksums: 'Flexible checksums',
  notifications: 'Event notifications',
  replication: 'Replication',
  inventory: 'S3 Inventory',
  metrics: 'CloudWatch metrics',
  costs: 'Cost Explorer',
  iamPolicy: 'IAM policy',
  publicAccessBlock: 'Block Public Access',
};

/** Whether a feature may be shown for a connection, and what the user should know about it. */
export interface CapabilityGateResult {
  /** Only what is blocked is not offered. */
  state: 'available' | 'partial' | 'untested' | 'blocked';
  /** None on AWS, and while the provider is not known. */
  providerLabel?: string;
  reason?: string;
}

/** Finds out whether the provider has the feature. Without a profile everything is available. */
export function resolveCapabilityGate(
  profile: CompatibleProfile | null,
  capability: CapabilityName,
): CapabilityGateResult {
  if (!profile) return { state: 'available' };
  const { label, capabilities } = profile;
  const isAwsOnly = (AWS_ONLY_CAPABILITIES as readonly string[]).includes(capability);
  const { status, note } = capabilities[capability] ?? { status: isAwsOnly ? 'unsupported' : 'unknown' };
  const answer = (state: CapabilityGateResult['state'], reason?: string) => ({
    state,
    providerLabel: label,
    ...(reason && { reason }),
  });
  switch (status) {
    case 'unsupported': {
      const why = note || (isAwsOnly && 'Requires AWS-only services.');
      return answer('blocked', `Not supported by ${label}.${why ? ` ${why}` : ''}`);
    }
    case 'partial':
      return answer('partial', `Partially supported by ${label}${note ? `: ${note}` : '.'}`);
    case 'unknown':
      return answer(
        'untested',
        `Untested with ${label}: the provider does not document this feature, so requests may fail.`,
      );
    case 'supported':
      return answer('available', note);
  }
}
