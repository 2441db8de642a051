/*
 * Turns a relationship into editable form values and back into what is sent. A form begins with
 * emptyForm or formOf, keeps its numbers as text while they are typed, and becomes numbers again
 * in inputOf. The places are turned into locations there too, with the help of the saved accounts.
 */
import type {
  CrossProfileSyncInput,
  CrossProfileSyncRelationship,
} from '@corvane/bridge/cross-profile/syncRelationship.ts';
import type { CrossProfileLocation } from '@corvane/bridge/cross-profile/transferJob.ts';
import type { SavedAccount } from '../../connections/index.ts';
import { locationOf, type PlaceForm } from '../place.ts';

/** A relationship as it is filled in, its numbers as they were typed. */
export interface SyncForm
  extends Pick<CrossProfileSyncRelationship, 'name' | 'mode' | 'comparisonMode' | 'strategy'> {
  /** The id of the relationship that is edited. */
  id?: string | undefined;
  source: PlaceForm;
  destination: PlaceForm;
  maxObjectsPerRun: string;
  isScheduled: boolean;
  scheduleMinutes: string;
  approvesDeletions: boolean;
  maxDeletesPerRun: string;
  maxDeletePercentage: string;
}

/**
 * Deletions and the schedule begin switched off, yet their numbers are filled in already, so
 * switching one on shows usable values.
 */
export function emptyForm(source: PlaceForm): SyncForm {
  return {
    name: 'Cross-profile sync',
    source,
    destination: { accountId: '', bucket: '', prefix: '' },
    mode: 'update',
    comparisonMode: 'fast',
    strategy: 'auto',
    maxObjectsPerRun: '250000',
    isScheduled: false,
    scheduleMinutes: '60',
    approvesDeletions: false,
    maxDeletesPerRun: '1000',
    maxDeletePercentage: '20',
  };
}

/** A saved relationship, to be edited. */
export function formOf(relationship: CrossProfileSyncRelationship): SyncForm {
  // inputOf leaves the minutes out when nothing is scheduled, so a relationship saved that way
  // comes back without them and the form shows 60.
  const { id, name, mode, comparisonMode, strategy, scheduleMinutes = 60, deletePolicy } = relationship;
  // A location may lack its prefix, but the form's text needs a value, so a missing one becomes
  // ''.
  const placeOf = ({ accountId, bucket, prefix = '' }: CrossProfileLocation) => ({
    accountId,
    bucket,
    prefix,
  });
  return {
    id,
    name,
    source: placeOf(relationship.source),
    destination: placeOf(relationship.destination),
    mode,
    comparisonMode,
    strategy,
    maxObjectsPerRun: String(relationship.maxObjectsPerRun),
    isScheduled: relationship.enabled,
    scheduleMinutes: String(scheduleMinutes),
    approvesDeletions: deletePolicy.enabled,
    maxDeletesPerRun: String(deletePolicy.maxDeletesPerRun),
    maxDeletePercentage: String(deletePolicy.maxDeletePercentage),
  };
}

/** What is sent to be compared and saved; nothing while the name, an account or a bucket is missing. */
export function inputOf(
  form: SyncForm,
  accounts: readonly SavedAccount[],
): CrossProfileSyncInput | undefined {
  const { id, name, mode, comparisonMode, strategy, isScheduled } = form;
  const source = locationOf(form.source, accounts);
  const destination = locationOf(form.destination, accounts);
  // A name of blanks alone counts as missing. The trimmed text serves this test only: the name is
  // sent as it was typed.
  if (!name.trim() || !source || !destination) return undefined;
  return {
    ...(id !== undefined && { id }),
    name,
    source,
    destination,
    mode,
    comparisonMode,
    strategy,
    maxObjectsPerRun: Number(form.maxObjectsPerRun),
    enabled: isScheduled,
    ...(isScheduled && { scheduleMinutes: Number(form.scheduleMinutes) }),
    deletePolicy: {
      enabled: form.approvesDeletions,
      maxDeletesPerRun: Number(form.maxDeletesPerRun),
      maxDeletePercentage: Number(form.maxDeletePercentage),
    },
    transferOptions: {
      preserveMetadata: true,
      preserveTags: true,
      preserveStorageClass: true,
      concurrency: 4,
    },
  };
}
