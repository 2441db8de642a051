import type { DriveConfig } from '@corvane/bridge/native-drive/drive.ts';

export interface Removal {
  /** Files that were changed here and are not on S3: the drive stays then. */
  unsynced?: string[];
  /** Where the operating system has kept such changes. */
  preservedAt?: string;
}

/** The drives as the operating system shows them. */
export interface DriveBridge {
  readonly label: 'Finder' | 'Explorer';
  /** Why there can be no drives on this computer; nothing when there can. */
  findObstacle(): string | undefined | Promise<string | undefined>;
  /** Makes ready what all drives need. */
  start(): Promise<void>;
  /** Shows a new drive, and answers its folder once that is known. */
  addDrive(config: DriveConfig): Promise<string | undefined>;
  /** Does the same for one of an earlier run. */
  resumeDrive(config: DriveConfig): Promise<string | undefined>;
  /** With `force`, changes that are not on S3 are lost. */
  removeDrive(config: DriveConfig, options: { force: boolean }): Promise<Removal>;
  /** Something in the drive has changed. */
  signal(driveId: string): void;
  /** Opens the drive in the file manager. */
  reveal(config: DriveConfig): Promise<void>;
  /** Whether the drive's component has been heard lately. */
  isConnected(driveId: string): boolean;
  /** Brings a change of the drive's mode to the operating system. */
  applyConfig(config: DriveConfig): Promise<void>;
  noteHello(driveId: string): void;
  stop(): Promise<void>;
  /** The drives that wait for the user to turn them on. */
  findWaiting?(): Promise<ReadonlySet<string>>;
  openApprovalSettings?(): Promise<void>;
  /** Has all items read again, whose capabilities the operating system keeps. */
  refreshItemCapabilities?(config: DriveConfig): Promise<void>;
}
