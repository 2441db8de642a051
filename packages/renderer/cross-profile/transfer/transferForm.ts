/*
 * Defines what the transfer form holds and turns it into the request for the main process. The
 * form starts from the presets and keeps values even when the chosen operation or strategy has no
 * use for them; they are sorted out when the request is built. The rule for when an object may be
 * renamed is shared by the form's field and the request, so that a hidden key is never sent.
 */
import type {
  CrossProfileTransferOptions,
  CrossProfileTransferRequest,
  ManagedTransfer,
} from '@corvane/bridge/cross-profile/transferJob.ts';
import type { SavedAccount } from '../../connections/index.ts';
import { locationOf, type PlaceForm } from '../place.ts';

/** A new transfer as it is filled in. */
export interface TransferForm
  extends Pick<
    CrossProfileTransferOptions,
    'conflictPolicy' | 'versionMode' | 'preserveMetadata' | 'preserveTags' | 'preserveStorageClass'
  > {
  operation: CrossProfileTransferRequest['operation'];
  strategy: CrossProfileTransferRequest['strategy'];
  source: PlaceForm;
  destination: PlaceForm;
  /** The exact key of a single object. */
  objectKey: string;
  /** A number, as it was typed. */
  concurrency: string;
  encryption: 'default' | 'AES256' | 'aws:kms';
  kmsKeyId: string;
  migratesSettings: boolean;
  deletesSourceBucket: boolean;
  managed: Required<ManagedTransfer>;
}

/** What the dialog was opened for. */
export interface TransferPresets {
  operation: TransferForm['operation'];
  bucket: string;
  prefix: string;
  /** Chosen objects; none where a whole prefix or bucket is meant. */
  keys: readonly string[];
}

/**
 * The destination starts blank, so there is no request to check until the user has filled it in.
 * Deleting the source bucket starts switched off and has to be chosen.
 */
export function emptyForm(presets: TransferPresets, accountId: string): TransferForm {
  const { operation, bucket, prefix } = presets;
  return {
    operation,
    strategy: 'auto',
    source: { accountId, bucket, prefix },
    destination: { accountId: '', bucket: '', prefix: '' },
    objectKey: '',
    concurrency: '4',
    conflictPolicy: 'skip',
    versionMode: 'current',
    encryption: 'default',
    kmsKeyId: '',
    preserveMetadata: true,
    preserveTags: true,
    preserveStorageClass: true,
    migratesSettings: true,
    deletesSourceBucket: false,
    managed: { roleArn: '', manifestBucket: '', manifestKey: '', reportBucket: '' },
  };
}

/** Whether the one chosen object can be given another name. */
export function takesObjectKey(form: TransferForm, keys: readonly string[]): boolean {
  const { operation, strategy, versionMode } = form;
  return (
    keys.length === 1 && versionMode === 'current' && strategy !== 'managed' && operation !== 'migrate-bucket'
  );
}

/** From 1 to 16; a fraction is left to the main process. */
export function concurrencyOf(typed: string): number {
  // Empty text and words become 1, as Number gives 0 or NaN; "-3" is raised to 1, "40" is lowered
  // to 16 and "2.5" stays 2.5.
  return Math.min(16, Math.max(1, Number(typed) || 1));
}

/** What is asked of the main process; nothing while an account or a bucket is missing. */
export function requestOf(
  form: TransferForm,
  keys: readonly string[],
  accounts: readonly SavedAccount[],
): CrossProfileTransferRequest | undefined {
  const isMigration = form.operation === 'migrate-bucket';
  // A migration drops the prefixes here and not in the form, so they are back when the user
  // returns to copy or move.
  const placeOf = (place: PlaceForm) => locationOf(isMigration ? { ...place, prefix: '' } : place, accounts);
  const source = placeOf(form.source);
  const destination = placeOf(form.destination);
  if (!source || !destination) return undefined;
  // False where no other name is possible, or an empty string where none was typed; either way the
  // property is left out below. A key typed before the strategy became managed is thus ignored.
  const objectKey = takesObjectKey(form, keys) && form.objectKey;
  // Keys are left out, not sent empty, when none were chosen or the whole bucket migrates. They
  // are copied because the preset's array is read-only.
  return {
    operation: form.operation,
    strategy: form.strategy,
    source,
    destination: { ...destination, ...(objectKey && { objectKey }) },
    ...(keys.length > 0 && !isMigration && { keys: [...keys] }),
    options: optionsOf(form),
  };
}

function optionsOf(form: TransferForm): CrossProfileTransferRequest['options'] {
  const isMigration = form.operation === 'migrate-bucket';
  const { encryption, kmsKeyId, managed, migratesSettings } = form;
  // Split off because it is optional: an empty one is left out, while the other managed fields are
  // sent as they were typed.
  const { reportBucket, ...required } = managed;
  // Options that depend on a choice are added just with that choice: the KMS key with aws:kms, the
  // managed setup with the managed strategy. Deleting the source bucket is tied to the migration
  // as well, so a tick left from before a switch to copy is sent as false. One switch stands for
  // the whole group of bucket settings.
  return {
    conflictPolicy: form.conflictPolicy,
    versionMode: form.versionMode,
    preserveMetadata: form.preserveMetadata,
    preserveTags: form.preserveTags,
    preserveStorageClass: form.preserveStorageClass,
    concurrency: concurrencyOf(form.concurrency),
    ...(encryption !== 'default' && { destinationEncryption: encryption }),
    ...(encryption === 'aws:kms' && { destinationKmsKeyId: kmsKeyId }),
    deleteSourceBucketWhenEmpty: isMigration && form.deletesSourceBucket,
    ...(isMigration && {
      migrateConfiguration: {
        versioning: migratesSettings,
        encryption: migratesSettings,
        lifecycle: migratesSettings,
        cors: migratesSettings,
        tags: migratesSettings,
        website: migratesSettings,
        ownershipControls: migratesSettings,
        publicAccessBlock: migratesSettings,
        objectLock: migratesSettings,
      },
    }),
    ...(form.strategy === 'managed' && { managed: { ...required, ...(reportBucket && { reportBucket }) } }),
  };
}
