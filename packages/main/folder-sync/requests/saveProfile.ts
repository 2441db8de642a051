/*
 * Turns what the window sends into a stored profile and makes the running sync follow it. Whatever
 * has to be waited for comes first: the checks, the search for overlaps and the machine id. Then
 * the account is compared once more, and storing, registering and arming follow without an
 * `await`, so no other request gets in between. What the user edits is taken from the sent
 * profile; the fields in `noted` come from the stored one, or from `newNotes` if there is none.
 */
import { hostname } from 'node:os';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { requireInput } from '../../requests/inputs.ts';
import type { FolderSync } from '../folderSync.ts';
import { isOwn, mayRunByItself } from '../ownProfiles.ts';
import { findOverlap, type Overlap } from '../policies/overlaps.ts';
import { forgetMissing } from '../run/forgetMissing.ts';
import type { FolderSyncServices } from '../services.ts';
import { syncPlacesOf, syncScopeOf } from '../syncScope.ts';
import { AccountProfiles } from './accountProfiles.ts';
import { checkProfile } from './checkProfile.ts';
import { forgetFiles } from './deleteProfile.ts';

/** Stores a profile that the user has made or edited. Fails with what is wrong with it, and has changed nothing then. */
export async function saveProfile(sync: FolderSync, sent: unknown): Promise<void> {
  const { services, store, engine, automatic, registry } = sync;
  const account = new AccountProfiles(sync);
  const accountIdentifier = account.requireName();
  const edited = await checkProfile(sent, services);
  const overlap = edited.enabled ? await findOverlap(edited, account.list()) : undefined;
  if (overlap) throw new Error(describeOverlap(overlap));
  const device = await describeDevice(services);

  // From here on nothing comes in between.
  requireInput(account.requireName() === accountIdentifier, 'Somebody else has signed in meanwhile.');
  const known = store.profiles.getProfile(edited.id);
  requireInput(
    !known || isOwn(known, services),
    'Cannot overwrite a profile belonging to a different account',
  );
  // Later spreads win: a known profile keeps the device it was stored with, and `device` fills in
  // what it lacks. The owner comes last, so it is that of the current sign-in.
  const notes = { ...device, ...(known ?? newNotes()), owner: services.identity.currentOwner() };
  // A noted field without a value becomes undefined here instead of staying as it was sent, so
  // nothing the window claims for it gets through.
  const profile: FolderSyncProfile = {
    ...edited,
    ...Object.fromEntries(noted.map((field) => [field, notes[field]])),
    accountIdentifier,
  };
  const mirrors = profile.deleteRemoteOnLocalDelete === true;
  // A missing setting counts as off on both sides. A new profile gets no such note; a known one
  // gets it when the setting changes, and if that was to on, `forgetMissing` is started at the
  // end.
  if (known && mirrors !== (known.deleteRemoteOnLocalDelete === true)) profile.mirrorsFromNextLook = mirrors;
  // First of all: no file may count as synced to where it was never sent.
  if (known && syncPlacesOf(known) !== syncPlacesOf(profile)) forgetFiles(sync, profile.id);
  // False for a new profile, which is left to `begin` below.
  const isAboutOthers = known !== undefined && syncScopeOf(known) !== syncScopeOf(profile);
  if (isAboutOthers) delete profile.linkedFolders;
  store.profiles.saveProfile(profile);
  registry.scheduleProfileUpsert(profile);
  if (isAboutOthers || !profile.enabled) void automatic.disarm(profile.id, 'pause');
  automatic.arm(profile);
  if (isAboutOthers && mayRunByItself(profile, services)) void engine.syncProfile(profile.id, 'asked');
  else automatic.begin(profile.id);
  if (profile.mirrorsFromNextLook) void forgetMissing(sync, profile);
}

/** What the program notes in a profile: the window cannot change it, and may know it as it was an hour ago. */
const noted = [
  'firstRunConfirmed',
  'lastSyncAt',
  'lastSyncStatus',
  'lastSyncError',
  'folderMark',
  'mirrorsFromNextLook',
  'linkedFolders',
  'machineId',
  'machineName',
  'platform',
  'createdAt',
  'owner',
] as const;

type Notes = Pick<FolderSyncProfile, (typeof noted)[number]>;

/**
 * Leaves out the device and the owner, which `saveProfile` adds. The other fields of `noted` start
 * as undefined.
 */
function newNotes(): Notes {
  return {
    firstRunConfirmed: false,
    lastSyncAt: null,
    lastSyncStatus: null,
    lastSyncError: null,
    createdAt: new Date().toISOString(),
  };
}

/**
 * A failure costs no more than these three fields: the profile is stored without them, or with
 * those it already had.
 */
async function describeDevice({ getMachineId }: FolderSyncServices): Promise<Partial<Notes>> {
  try {
    return { machineId: await getMachineId(), machineName: hostname(), platform: process.platform };
  } catch (error) {
    console.warn('[folderSync] This computer could not be told from others:', error);
    return {};
  }
}

function describeOverlap({ kind, exact, profile }: Overlap): string {
  const { name, localPath, bucketName, s3Prefix } = profile;
  const place = `s3://${bucketName}/${s3Prefix}`;
  if (kind === 'local') {
    return exact
      ? `Another enabled profile ("${name}") already syncs this folder. Disable it first or choose a different folder.`
      : `This folder overlaps with enabled profile "${name}" (${localPath}). Overlapping sync paths cause duplicate uploads.`;
  }
  return exact
    ? `Another enabled profile ("${name}") already syncs to ${place}. Two profiles on the same destination silently overwrite each other.`
    : `This S3 prefix overlaps with enabled profile "${name}" (${place}). Choose a non-nested prefix.`;
}
