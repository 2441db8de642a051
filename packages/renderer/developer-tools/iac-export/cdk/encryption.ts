import type { DefaultEncryption } from '@corvane/bridge/bucket-settings/encryption.ts';
import { kmsKeyOf } from '../bucketConfig.ts';
import { Call, Code, functionNamed, Template } from './code.ts';

const kinds: Record<string, [withoutKey: string, withKey: string]> = {
  AES256: ['S3_MANAGED', 'S3_MANAGED'],
  'aws:kms': ['KMS_MANAGED', 'KMS'],
  'aws:kms:dsse': ['DSSE_MANAGED', 'DSSE'],
};

/** What the CDK calls a bucket's encryption; nothing for one that it does not know. */
export function cdkEncryptionKind(encryption: DefaultEncryption): string | undefined {
  return kinds[encryption.algorithm]?.[kmsKeyOf(encryption) ? 1 : 0];
}

/** The stack itself, in which everything is made. */
export const stack = new Code('this', 'self');

/** Imports the key that a bucket names: by its alias, its ARN, or its id in the stack's own account. */
export function kmsKeyExpression(encryption: DefaultEncryption, region: string): Call | undefined {
  const key = kmsKeyOf(encryption);
  if (!key) return undefined;
  const alias = /^(?:arn:aws[\w-]*:kms:[^:]*:\d*:)?(alias\/.+)$/s.exec(key)?.[1];
  if (alias) return new Call(functionNamed('kms.Alias.fromAliasName'), stack, 'BucketKey', alias);
  const [partition, account] = ['partition', 'account'].map(
    (name) => new Code(`this.${name}`, `self.${name}`),
  );
  const arn = key.startsWith('arn:')
    ? key
    : new Template('arn:', partition!, `:kms:${region}:`, account!, `:key/${key}`);
  return new Call(functionNamed('kms.Key.fromKeyArn'), stack, 'BucketKey', arn);
}
