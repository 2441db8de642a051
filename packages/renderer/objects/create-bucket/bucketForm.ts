import type { NewBucketOptions } from '@corvane/bridge/objects/createBucket.ts';

/** What S3 may refuse on the bucket although its objects or its policy would be public. */
interface PublicAccessFlags {
  blockPublicAcls: boolean;
  ignorePublicAcls: boolean;
  blockPublicPolicy: boolean;
  restrictPublicBuckets: boolean;
}

/** What the user has typed and chosen for a new bucket. */
export interface BucketForm extends PublicAccessFlags {
  bucketName: string;
  /** Only for AWS: elsewhere the connection's Region is taken. */
  region: string;
  versioningEnabled: boolean;
  objectLockEnabled: boolean;
  defaultEncryptionType: NonNullable<NewBucketOptions['defaultEncryption']>['type'];
  kmsKeyArn: string;
  staticWebsiteHostingEnabled: boolean;
  indexDocument: string;
  errorDocument: string;
}

/** What a part of the form gets: the settings as they hold, and how to change some of them. */
export interface SettingsProps {
  form: BucketForm;
  onChange: (changes: Partial<BucketForm>) => void;
}

export const allPublicAccess = (isBlocked: boolean): PublicAccessFlags => ({
  blockPublicAcls: isBlocked,
  ignorePublicAcls: isBlocked,
  blockPublicPolicy: isBlocked,
  restrictPublicBuckets: isBlocked,
});

/** How a bucket is made of which only the name is given. */
export function usualBucket(isCompatible: boolean): BucketForm {
  return {
    bucketName: '',
    region: 'us-east-1',
    versioningEnabled: false,
    objectLockEnabled: false,
    ...allPublicAccess(true),
    // Some servers accept default encryption and then refuse every upload.
    defaultEncryptionType: isCompatible ? 'NONE' : 'SSE-S3',
    kmsKeyArn: '',
    staticWebsiteHostingEnabled: false,
    indexDocument: 'index.html',
    errorDocument: '',
  };
}

/** The form without what the connection's provider does not have. */
export function withoutBlocked(
  form: BucketForm,
  isBlocked: (capability: 'versioning' | 'objectLock' | 'website' | 'publicAccessBlock') => boolean,
): BucketForm {
  const versioningEnabled = form.versioningEnabled && !isBlocked('versioning');
  return {
    ...form,
    versioningEnabled,
    objectLockEnabled: form.objectLockEnabled && versioningEnabled && !isBlocked('objectLock'),
    staticWebsiteHostingEnabled: form.staticWebsiteHostingEnabled && !isBlocked('website'),
    ...(isBlocked('publicAccessBlock') && allPublicAccess(false)),
  };
}

/** The form as the request has it. */
export function optionsOf(form: BucketForm): NewBucketOptions {
  const { defaultEncryptionType: type } = form;
  const kmsKeyArn = type === 'SSE-KMS' ? form.kmsKeyArn.trim() : '';
  const errorDocument = form.errorDocument.trim();
  return {
    versioningEnabled: form.versioningEnabled,
    objectLockEnabled: form.objectLockEnabled,
    blockPublicAccess: blocksAllPublicAccess(form),
    publicAccessBlock: {
      BlockPublicAcls: form.blockPublicAcls,
      IgnorePublicAcls: form.ignorePublicAcls,
      BlockPublicPolicy: form.blockPublicPolicy,
      RestrictPublicBuckets: form.restrictPublicBuckets,
    },
    defaultEncryption: { type, ...(kmsKeyArn && { kmsKeyArn }) },
    ...(form.staticWebsiteHostingEnabled && {
      staticWebsiteHosting: {
        enabled: true,
        indexDocument: form.indexDocument.trim() || 'index.html',
        ...(errorDocument && { errorDocument }),
      },
    }),
  };
}

export function blocksAllPublicAccess(form: PublicAccessFlags): boolean {
  return (
    form.blockPublicAcls && form.ignorePublicAcls && form.blockPublicPolicy && form.restrictPublicBuckets
  );
}
