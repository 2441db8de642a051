/*
 * Keeps the list of drives and brings three partners into line with it: the engine that serves the
 * drives, the bridge that shows them in the operating system, and the saved list that outlasts the
 * program. `start` has to run first, because it fills the map from the saved list and later saves
 * write the whole map. A change is made on the config object in the map, handed to the engine by
 * opening the drive again, and saved. Additions wait for each other in one queue, while removals
 * and changes of mode wait in a queue for their drive.
 */
import { randomUUID } from 'node:crypto';
import type { DriveConfig, DriveSummary } from '@corvane/bridge/native-drive/drive.ts';
import type { NativeDriveStatus, NewDrive, RemovedDrive } from '@corvane/bridge/native-drive/requests.ts';
import type { S3ClientManager } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { inTurn } from '../../s3/settings/inTurn.ts';
import { activeProfile } from '../../workbench/index.ts';
import type { DriveBridge } from '../bridges/driveBridge.ts';
import type { NativeDriveEngine } from '../engine/driveEngine.ts';
import { DriveError } from '../engine/driveError.ts';
import type { DriveServices } from '../engine/driveServices.ts';
import { checkNewDrive, regionPattern } from './checkNewDrive.ts';
import { driveDisplayName, uniqueName } from './driveDisplayName.ts';
import type { SavedDrives } from './savedDrives.ts';

export interface ManagerOptions extends Pick<DriveServices, 'identity' | 'workbench' | 'platform'> {
  clients: Pick<S3ClientManager, 'findRegionOf'>;
  engine: NativeDriveEngine;
  /** None where the system has no such drives. */
  bridge: DriveBridge | undefined;
  saved: SavedDrives;
  /** Milliseconds between two looks for what others have changed. */
  refreshInterval?: number;
}

/**
 * Input as the window sends it: any field may be missing or of another type, so the methods check
 * or convert each value before they use it.
 */
type Wanted<Input> = Partial<Record<keyof Input, unknown>>;

/**
 * Counts the drives of all sign-ins together, not those of the current user.
 */
const mostDrives = 20;
/** New Folder, rename, delete, write and Remove Download follow the drive's mode. */
const ITEM_CAPABILITIES_VERSION = 2;
const twoMinutes = 120_000;
const noBridge = 'Finder and Explorer drives need macOS or Windows. On Linux, use Virtual drive.';

/** The drives in Finder or Explorer: brings them back at the start, and does what the window asks for them. */
export class NativeDriveManager {
  readonly #options: ManagerOptions;
  /**
   * By id. The configs are changed in place, so work that waits in a queue sees the newest mode
   * when its turn comes.
   */
  readonly #drives = new Map<string, DriveConfig>();
  #refreshing: NodeJS.Timeout | undefined;
  /**
   * Does nothing until `start` has run, so `shutdown` can call it in any case.
   */
  #stopListening = () => {};
  /** The drives whose last change of mode the operating system has not taken up. */
  readonly #unapplied = new Set<string>();

  constructor(options: ManagerOptions) {
    this.#options = options;
  }

  /** Serves the drives of earlier runs, whoever is signed in: those of others ask for their own sign-in. */
  async start(): Promise<void> {
    const { engine, bridge, saved, refreshInterval = twoMinutes } = this.#options;
    for (const drive of saved.read()) {
      this.#drives.set(drive.id, drive);
      try {
        // A drive that fails to open stays in the map: it is still listed and saved, and the
        // others go on.
        engine.openDrive(drive);
      } catch (error) {
        console.error('[nativeDrive] could not open drive', drive.displayName, messageOf(error));
      }
    }
    this.#stopListening = engine.onChange((driveId) => bridge?.signal(driveId));
    // `unref` keeps this timer from holding the process open by itself.
    this.#refreshing = setInterval(() => void this.#refreshAll(), refreshInterval).unref();
    // With no drives the bridge is left alone here; `add` starts it for the first one.
    if (!bridge || this.#drives.size === 0) return;
    const obstacle = await this.#findObstacle();
    if (obstacle) {
      console.warn('[nativeDrive] bridge unavailable:', obstacle);
      return;
    }
    await bridge.start();
    // The copy leaves out a drive that is added while the loop waits, as `addDrive` has already
    // shown that one.
    for (const drive of [...this.#drives.values()]) await this.#resume(bridge, drive);
  }

  async status(): Promise<NativeDriveStatus> {
    const { bridge, identity, workbench, platform } = this.#options;
    const reason = await this.#findObstacle();
    // Asked only where drives can work at all. A bridge without `findWaiting` has no drives that
    // wait for approval.
    const waiting = reason ? undefined : await bridge?.findWaiting?.();
    return {
      platform,
      supported: !reason,
      ...(reason && { reason }),
      label: bridge?.label ?? null,
      identityAvailable: identity.currentOwner() !== undefined,
      profileWritesBlocked: workbench.profiles.blocks(activeProfile(workbench)),
      drives: Array.from(this.#drives.values(), (drive) => this.#summarize(drive, waiting)),
    };
  }

  /**
   * Checks the computer, the sign-in and the input before it joins the queue, and fails at the
   * first that doesn't hold. The limit and duplicates come later, as they depend on the other
   * drives.
   */
  async add(wanted: Wanted<NewDrive>): Promise<DriveSummary> {
    const { engine, bridge, clients, identity, platform } = this.#options;
    const obstacle = await this.#findObstacle();
    if (!bridge || obstacle) throw new DriveError('NOT_SUPPORTED', obstacle ?? noBridge);
    const owner = identity.currentOwner();
    if (!owner) throw new DriveError('NOT_AUTHENTICATED', 'Sign in first.');
    const { bucket, prefix } = checkNewDrive(wanted);
    const given = typeof wanted.region === 'string' && regionPattern.test(wanted.region);
    // A region that is missing or malformed is looked up, not refused.
    const region = given ? String(wanted.region) : await clients.findRegionOf(bucket);
    const endpoint = owner.endpoint === 'aws' ? null : owner.endpoint;
    // These four values decide whether two drives are the same. Region and display name don't
    // count.
    const place = { bucket, prefix, endpoint, identity: owner.identity };
    // A second click comes before the first drive is there.
    return await inTurn('native drives', { bucketName: '' }, async () => {
      // Has to run inside the queue: a drive from the turn before is in the map by now, so it
      // counts for the limit, for duplicates and for the names below.
      this.#requireRoom(place);
      const names = [...this.#drives.values()].map(({ displayName }) => displayName);
      const drive: DriveConfig = {
        ...{ id: randomUUID(), ...place, region, profile: owner.profileName },
        displayName: uniqueName(driveDisplayName({ ...wanted, bucket, prefix }, platform), names),
        readOnly: wanted.readOnly !== false,
        createdAt: new Date().toISOString(),
        itemCapabilities: ITEM_CAPABILITIES_VERSION,
        location: null,
      };
      // The engine knows the drive before the bridge is asked to show it, still without a
      // location.
      engine.openDrive(drive);
      try {
        await bridge.start();
        drive.location = (await bridge.addDrive(drive)) ?? null;
      } catch (error) {
        // The drive is neither in the map nor saved yet, so closing it in the engine is all there
        // is to undo.
        await engine.closeDrive(drive.id, { isRemoved: true });
        // Keeps its own code and message; other errors are wrapped as `INTERNAL`.
        if (error instanceof DriveError) throw error;
        throw new DriveError('INTERNAL', `Couldn't add the drive: ${messageOf(error)}`);
      }
      this.#drives.set(drive.id, drive);
      // Opened a second time to hand over the location that the bridge has answered.
      engine.openDrive(drive);
      this.#save();
      return this.#summarize(drive, await bridge.findWaiting?.());
    });
  }

  async remove({ driveId, force }: Wanted<{ driveId: string; force: boolean }>): Promise<RemovedDrive> {
    const drive = this.#find(driveId);
    const { engine, bridge } = this.#options;
    // Waits for a change of mode that is still being applied to this drive.
    return await this.#inTurn(drive.id, async () => {
      // Without a bridge the answer is empty, so the drive can still be taken off the list. Only a
      // real `true` forces.
      const removal = (await bridge?.removeDrive(drive, { force: force === true })) ?? {};
      const { unsynced, preservedAt } = removal;
      // Nothing has been touched so far: the drive stays listed, saved and open.
      if (unsynced?.length) return { removed: false, unsynced };
      // Leaves the map first, so a change of mode that is queued behind this removal finds no
      // drive and does nothing.
      this.#drives.delete(drive.id);
      this.#save();
      await engine.closeDrive(drive.id, { isRemoved: true });
      return { removed: true, ...(preservedAt && { preservedAt }) };
    });
  }

  /**
   * Answers before the operating system has taken up the mode. The engine and the saved list have
   * it at once, and a failure further on is only remembered for the next call.
   */
  setReadOnly({ driveId, readOnly }: Wanted<{ driveId: string; readOnly: boolean }>): DriveSummary {
    const drive = this.#find(driveId);
    const isReadOnly = readOnly !== false;
    const isChanged = drive.readOnly !== isReadOnly;
    drive.readOnly = isReadOnly;
    this.#options.engine.openDrive(drive);
    this.#save();
    // An unchanged mode is normally not sent again. If `false` was refused before, a second
    // `false` changes nothing here but is sent because the drive is in `#unapplied`.
    if (isChanged || this.#unapplied.has(drive.id)) void this.#applyConfig(drive);
    this.#options.bridge?.signal(drive.id);
    return this.#summarize(drive);
  }

  async reveal({ driveId }: Wanted<{ driveId: string }>): Promise<void> {
    const drive = this.#find(driveId);
    const { bridge } = this.#options;
    if (!bridge) throw new DriveError('NOT_SUPPORTED', 'Not available on this computer.');
    await bridge.reveal(drive);
  }

  async refresh({ driveId }: Wanted<{ driveId: string }>): Promise<{ checked: number; changed: number }> {
    // An unknown id fails here with `NOT_FOUND`. Of the engine's result, only these two counts go
    // to the window.
    const { checked, changed } = await this.#options.engine.refresh(this.#find(driveId).id, { manual: true });
    return { checked, changed };
  }

  async openApprovalSettings(): Promise<void> {
    const { bridge } = this.#options;
    if (!bridge?.openApprovalSettings) throw new DriveError('NOT_SUPPORTED', 'Not needed on this computer.');
    await bridge.openApprovalSettings();
  }

  /** Has the operating system ask again: drives may need another sign-in now, or have theirs back. */
  onIdentityChanged(): void {
    for (const driveId of this.#drives.keys()) this.#options.bridge?.signal(driveId);
  }

  /** The drive's folder on this computer, once that is known. */
  location(driveId: string): string | null {
    return this.#drives.get(driveId)?.location ?? null;
  }

  /** Ends with the program. All drives come back at the next start. */
  async shutdown(): Promise<void> {
    clearInterval(this.#refreshing);
    this.#stopListening();
    // Empty work at the end of each drive's queue: once it has run, the removals and changes of
    // mode before it are done.
    await Promise.all([...this.#drives.keys()].map((driveId) => this.#inTurn(driveId, async () => {})));
    // A failure here is only logged, so the engine is closed regardless. It closes last and can
    // serve the drives until they are disconnected.
    await this.#options.bridge?.stop().catch((error) => {
      console.warn('[nativeDrive] the drives could not be disconnected', messageOf(error));
    });
    await this.#options.engine.closeAll();
  }

  /**
   * Answers nothing when drives can be used. A bridge that throws counts as an obstacle with its
   * message as the reason, so `status` can report it instead of failing.
   */
  async #findObstacle(): Promise<string | undefined> {
    const { bridge } = this.#options;
    try {
      return bridge ? await bridge.findObstacle() : noBridge;
    } catch (error) {
      return messageOf(error);
    }
  }

  /**
   * Catches its own errors, so one drive that can't be attached doesn't keep the next from its
   * turn.
   */
  async #resume(bridge: DriveBridge, drive: DriveConfig): Promise<void> {
    try {
      const location = await bridge.resumeDrive(drive);
      // No answer keeps the saved location; a different one is passed to the engine and saved.
      if (location && location !== drive.location) {
        drive.location = location;
        this.#options.engine.openDrive(drive);
        this.#save();
      }
      // A drive saved with version 1 is below 2, so its config is applied once more. Success
      // stores 2, and the next start skips this; after a failure it is tried again then.
      if (bridge.refreshItemCapabilities && drive.itemCapabilities < ITEM_CAPABILITIES_VERSION)
        void this.#applyConfig(drive);
    } catch (error) {
      console.warn('[nativeDrive] could not re-attach drive', drive.displayName, messageOf(error));
    }
  }

  async #refreshAll(): Promise<void> {
    for (const driveId of [...this.#drives.keys()]) {
      // The ids were copied before the loop, and a drive may have been removed during an earlier
      // refresh.
      if (!this.#drives.has(driveId)) continue;
      await this.#options.engine
        .refresh(driveId)
        .catch((error) => console.warn('[nativeDrive] refresh failed', messageOf(error)));
    }
  }

  /** Fails where there can be no further drive, or none of this folder. */
  #requireRoom(place: Pick<DriveConfig, 'bucket' | 'prefix' | 'endpoint' | 'identity'>): void {
    const drives = [...this.#drives.values()];
    if (drives.length >= mostDrives)
      throw new DriveError('BAD_REQUEST', `Corvane supports up to ${mostDrives} drives.`);
    // All four values must be equal: the same bucket with the prefixes `a` and `b` makes two
    // different drives.
    const isSame = (drive: DriveConfig) =>
      Object.entries(place).every(([name, value]) => drive[name as keyof typeof place] === value);
    const same = drives.find(isSame);
    if (!same) return;
    const what = place.prefix ? 'folder' : 'bucket';
    throw new DriveError('EXISTS', `“${same.displayName}” already shows this ${what}.`);
  }

  async #applyConfig(drive: DriveConfig): Promise<void> {
    await this.#inTurn(drive.id, async () => {
      // The drive may have been removed while this waited for its turn.
      if (!this.#drives.has(drive.id)) return;
      try {
        await this.#options.bridge?.applyConfig(drive);
        this.#unapplied.delete(drive.id);
        drive.itemCapabilities = ITEM_CAPABILITIES_VERSION;
        this.#save();
      } catch (error) {
        this.#unapplied.add(drive.id);
        console.warn('[nativeDrive] could not apply the change', messageOf(error));
      }
    });
  }

  /** Lets the operating system do one thing with a drive after the other. */
  #inTurn<Result>(driveId: string, work: () => Promise<Result>): Promise<Result> {
    return inTurn('native drive', { bucketName: driveId }, work);
  }

  #find(driveId: unknown): DriveConfig {
    // Takes any value: a missing id becomes the text `undefined`, which no drive has, and ends in
    // `NOT_FOUND`.
    const drive = this.#drives.get(String(driveId));
    if (!drive) throw new DriveError('NOT_FOUND', "That drive doesn't exist.");
    return drive;
  }

  #save(): void {
    this.#options.saved.write([...this.#drives.values()]);
  }

  #summarize(drive: DriveConfig, waiting?: ReadonlySet<string>): DriveSummary {
    const { engine, bridge, workbench } = this.#options;
    // The identity and the version of the item capabilities are kept from the window.
    const { identity: _, itemCapabilities: __, ...shown } = drive;
    // Asks `hasDrive` first, because a drive that could not be opened is in the map but not in the
    // engine.
    const active = engine.hasDrive(drive.id) && engine.isActive(drive.id);
    // Matters only for a writable drive. One without a profile name is checked under the words
    // `active profile`.
    const isBlocked = !drive.readOnly && workbench.profiles.blocks(drive.profile || 'active profile');
    // `writesBlocked` and `needsApproval` are left out unless true. Without `waiting`, as after a
    // change of mode, the summary says nothing about approval.
    return {
      ...shown,
      active,
      connected: bridge?.isConnected(drive.id) ?? false,
      ...(isBlocked && { writesBlocked: true }),
      ...(waiting?.has(drive.id) && { needsApproval: true }),
      counters: engine.hasDrive(drive.id) ? engine.counters(drive.id) : null,
    };
  }
}
