import type { Shell, ShellWindow } from '@corvane/shell';
import type { BackgroundWork, S3ClientManager, Session, SignIn } from '../../connections/index.ts';
import type { Workbench } from '../../workbench/index.ts';
import type { CancelledUploads } from '../cancelledUploads.ts';
import type { ResumeJournal } from '../resume-journal/resumeJournal.ts';
import type { TransferJournal } from '../transfer-journal/transferJournal.ts';
import type { UploadWorkerManager } from '../uploadWorkerManager.ts';
import type { UrlSpoolRecords } from '../url-uploads/spoolRecord.ts';
import type { UrlStagings } from '../url-uploads/urlStagings.ts';

/** What uploads are made of. */
export interface UploadServices {
  shell: {
    dialogs: Pick<Shell['dialogs'], 'showMessageBox' | 'showOpenDialog'>;
    secureStorage: Pick<Shell['secureStorage'], 'unlock'>;
    userDataFolder: string;
  };
  session: Readonly<Pick<Session, 's3'>>;
  clients: Pick<S3ClientManager, 'findRegionOf' | 'getClient' | 'getEndpointConfig' | 'regionOf'>;
  identity: Pick<SignIn['identity'], 'currentOwner'>;
  work: Pick<BackgroundWork, 'tellOwnedChanged'>;
  /** Runs the uploads. */
  manager: UploadWorkerManager;
  resumeJournal: ResumeJournal;
  transferJournal: TransferJournal;
  /** The uploads from the web, with all that is needed to go on with them. */
  urlRecords: UrlSpoolRecords;
  /** Fetches the sources of uploads from the web. */
  urlStagings: UrlStagings;
  /** What the user has cancelled in this session. */
  cancelledUploads: CancelledUploads;
  /** Knows whether the signed-in profile may be written to. */
  workbench: Pick<Workbench, 'getProfileName' | 'profiles'>;
  getMainWindow(): ShellWindow | null;
}
