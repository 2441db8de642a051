import type { BackgroundWork, S3ClientManager, SignedIn } from '../../connections/index.ts';
import type { Transfers } from '../../transfers/index.ts';
import type { Workbench } from '../../workbench/index.ts';
import type { DrivePlatform } from '../items/names.ts';

/** Where a drive keeps what it needs on this computer. */
interface DriveFolders {
  /** What the operating system is handed, and what it hands over. */
  staging(driveId: string): string;
  /** The only folders from which anything is uploaded. */
  uploadRoots(driveId: string): string[];
  state(driveId: string): string;
}

interface DriveLimits {
  /** How many objects a folder may have that is renamed or deleted. */
  folderObjects: number;
  /** How many bytes a rename may copy: the operating system does not wait for ever. */
  renameBytes: number;
}

/** What drives work with. */
export interface DriveServices extends SignedIn {
  clients: SignedIn['clients'] & Pick<S3ClientManager, 'renewExpired'>;
  transfers: Pick<Transfers, 'openFetcher'> & { uploads: Pick<Transfers['uploads'], 'uploadOverseen'> };
  workbench: Workbench;
  work: Pick<BackgroundWork, 'listJobPlaces' | 'listMirrors' | 'tellMoved'>;
  platform: DrivePlatform;
  folders: DriveFolders;
  limits?: Partial<DriveLimits> | undefined;
  now?(): Date;
  freeBytes?(folder: string): Promise<number | undefined>;
}
