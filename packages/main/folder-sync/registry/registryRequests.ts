/*
 * Reads and writes sync profiles at the account service, on behalf of one account fixed at
 * construction. The public methods build the content of a request, and the writing ones first wait
 * for the machine id; all then pass through one private method. That method checks the session,
 * limits the time, and turns bad answers into exceptions. Nothing is retried or kept here, so a
 * caller must handle each failure itself.
 */
import { hostname } from 'node:os';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { withinTime } from '../../async/withinTime.ts';
import { isRecord } from '../../requests/isRecord.ts';
import type { FolderSyncServices } from '../services.ts';

/** What the account service knows of a profile. Nobody has checked the fields. */
export type RegistryEntry = Record<string, unknown>;

/** In milliseconds. */
const longestRequest = 10_000;

const path = '/v2/sync/profiles';

/** Tells the account service of this computer's profiles, and asks for those of all. Each request fails with the reason. */
export class RegistryRequests {
  readonly #services: Pick<FolderSyncServices, 'account' | 'getMachineId'>;
  readonly #email: string;

  /** The requests go to the account with this address, and to no other. */
  constructor(services: Pick<FolderSyncServices, 'account' | 'getMachineId'>, email: string) {
    this.#services = services;
    this.#email = email;
  }

  async fetchAllProfiles(): Promise<RegistryEntry[]> {
    const reply = await this.#ask('GET', path);
    const profiles = isRecord(reply) ? reply.profiles : undefined;
    if (!Array.isArray(profiles)) throw new Error('The answer holds no list of profiles.');
    // Entries that are not objects are dropped silently. The email comes after the spread, so it
    // replaces one that the service may have sent.
    return profiles.filter(isRecord).map((entry) => ({ ...entry, email: this.#email }));
  }

  async upsertProfile(profile: FolderSyncProfile): Promise<void> {
    const machineId = await this.#services.getMachineId();
    // JSON.stringify leaves out undefined fields, so a setting that the profile lacks is absent
    // from the body, not sent as null.
    await this.#ask('PUT', path, {
      machineId,
      profileId: profile.id,
      machineName: hostname(),
      platform: process.platform,
      ...Object.fromEntries(settings.map((field) => [field, profile[field]])),
      lastSyncedAt: profile.lastSyncAt,
      lastSyncStatus: profile.lastSyncStatus,
      lastSyncError: profile.lastSyncError,
      accountIdentifier: profile.accountIdentifier,
      createdAt: profile.createdAt,
      updatedAt: new Date().toISOString(),
    });
  }

  async updateSyncStatus(profile: FolderSyncProfile): Promise<void> {
    const machineId = await this.#services.getMachineId();
    // A profile that has never synced is sent with 1970-01-01T00:00:00.000Z and 'idle', whereas
    // the full upsert passes both fields on as they are.
    await this.#ask('PATCH', `${path}/status`, {
      machineId,
      profileId: profile.id,
      lastSyncedAt: profile.lastSyncAt ?? new Date(0).toISOString(),
      lastSyncStatus: profile.lastSyncStatus ?? 'idle',
      lastSyncError: profile.lastSyncError,
    });
  }

  async deleteRemoteProfile(profileId: string): Promise<void> {
    const machineId = await this.#services.getMachineId();
    await this.#ask('DELETE', path, { machineId, profileId });
  }

  async #ask(method: string, path: string, content?: object): Promise<unknown> {
    const { account } = this.#services;
    // An undefined email takes this instance's address and so passes the check below.
    const { email = this.#email } = account.getAccountAuthStatus();
    // No await stands between this check and the call that starts the request, so the session
    // cannot change in between. An await added here would break that.
    if (email !== this.#email) throw new Error('Account session changed. Please try again.');
    const stop = new AbortController();
    const answer = account.accountApiRequest(path, {
      method,
      headers: { 'Content-Type': 'application/json' },
      ...(content && { body: JSON.stringify(content) }),
      signal: stop.signal,
    });
    try {
      const { ok, status, body } = await withinTime(answer, longestRequest, 'Request timed out');
      // Even a successful answer must hold JSON: an empty body makes the parse below throw, and so
      // the whole call fails.
      if (!ok) throw new Error(`HTTP ${status}: ${reasonIn(body)}`);
      return JSON.parse(body);
    } finally {
      // Runs however the wait ends, so a request still open when the time is up is told to stop.
      stop.abort();
    }
  }
}

/**
 * Copied by name into each upsert. A profile field neither listed here nor written out there, such
 * as its name, does not reach the service.
 */
const settings = [
  'localPath',
  'bucketName',
  's3Prefix',
  'region',
  'enabled',
  'autoSync',
  'excludePatterns',
  'includePatterns',
  'deleteRemoteOnLocalDelete',
  'requirePreviewOnEverySync',
  'bandwidthLimitBps',
  'downloadBandwidthLimitBps',
  'autoPullEnabled',
  'autoPullIntervalMs',
  'initialSyncMode',
  'transferWindowStartHour',
  'transferWindowEndHour',
  'notificationsEnabled',
  'preserveFileMetadata',
  'symlinkPolicy',
  'remoteDeletePolicy',
  'remoteEventQueueUrl',
] as const;

function reasonIn(body: string): string {
  // An HTML page fails in the parse, and a body of null fails in the destructuring; both end in
  // the general reason. A body whose error is 'quota' with status 429 gives 'HTTP 429: quota'.
  try {
    const { error } = JSON.parse(body);
    if (error && typeof error === 'string') return error;
  } catch {
    // Something else has answered than the service.
  }
  return 'request_failed';
}
