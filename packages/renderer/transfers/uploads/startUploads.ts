import type { StartUploadsRequest, UploadItem, UploadSelection } from '@corvane/bridge/transfers/uploads.ts';
import { connectionKey, expectConnection } from '../../connections/index.ts';
import type { ConfirmBillableOperation } from '../../cost/index.ts';
import { formatCount } from '../../formatNumbers.ts';
import { messageOf } from '../../messageOf.ts';

export interface UploadRequest {
  bucketName: string;
  /** Where the items go: empty, or ending in "/". */
  s3BasePrefix: string;
  /** Without any, the user is asked for them. */
  items?: UploadItem[] | undefined;
  /** There is a folder among them. */
  containsDirectory?: boolean | undefined;
  /** What he can choose then: files, unless this says otherwise. */
  selection?: UploadSelection | undefined;
}

type FailureName = 'DialogError' | 'UploadCanceledError' | 'UploadInitiationError' | 'IPCCommunicationError';

/** Why nothing is uploaded, told apart by its name. An `UploadCanceledError` is the user's own wish. */
export class UploadStartError extends Error {
  override readonly name: FailureName;
  /** What the failure itself says. */
  readonly details: string | undefined;

  constructor(name: FailureName, message: string, cause?: unknown) {
    super(message, { cause });
    this.name = name;
    this.details = cause === undefined ? undefined : messageOf(cause, String(cause));
  }
}

/** What is known of the chosen items before they are uploaded. */
interface Selection {
  items: UploadItem[];
  bytes?: number | undefined;
  fileCount?: number | undefined;
  containsDirectory: boolean;
}

/**
 * Has the user choose what to upload, unless it is given, and confirm it, and hands it to the main process. Settles when
 * the uploads have begun.
 */
export async function startUploads(
  { bucketName, s3BasePrefix, items, containsDirectory = false, selection = 'files' }: UploadRequest,
  confirm: ConfirmBillableOperation,
): Promise<void> {
  const connection = connectionKey();
  const chosen = items?.length ? { items, containsDirectory } : await choose(selection);
  const isApproved = await confirm({
    operation: 's3-upload',
    resource: `s3://${bucketName}/${s3BasePrefix}`,
    usage: chosen.containsDirectory ? {} : { bytes: chosen.bytes, objectCount: chosen.fileCount },
    details: describeSelection(chosen),
  });
  if (!isApproved)
    throw new UploadStartError('UploadCanceledError', 'Upload canceled during cost and permission review.');
  await expectConnection(connection);
  await hand({ bucketName, s3BasePrefix, items: chosen.items });
}

async function choose(kind: UploadSelection): Promise<Selection> {
  const answer = await api.showUploadDialog(kind).catch((error) => {
    throw new UploadStartError('DialogError', 'Failed to open file/folder selection dialog.', error);
  });
  const { canceled, filePaths, fileNames, selectedBytes, selectedFileCount, containsDirectory } = answer;
  if (canceled || filePaths.length === 0)
    throw new UploadStartError('UploadCanceledError', 'Upload canceled by user or no files selected.');
  return {
    items: filePaths.map((path, index) => ({ path, name: fileNames[index] || lastPartOf(path) })),
    bytes: selectedBytes,
    fileCount: selectedFileCount,
    containsDirectory: containsDirectory === true,
  };
}

async function hand(request: StartUploadsRequest): Promise<void> {
  const answer = await api.startFileUploads(request).catch((error) => {
    const message = 'Failed to communicate with the main process to start uploads.';
    throw new UploadStartError('IPCCommunicationError', message, error);
  });
  if (!answer.success)
    throw new UploadStartError(
      'UploadInitiationError',
      answer.error || 'Failed to start file uploads in the main process.',
    );
}

function describeSelection({ items, fileCount = items.length, containsDirectory }: Selection): string[] {
  return [
    `${formatCount(items.length)} selected item(s)`,
    containsDirectory
      ? 'Folder contents are resolved after approval; request and storage totals are usage-dependent.'
      : `${formatCount(fileCount)} file(s) selected`,
  ];
}

/** The last part of a path of this computer. */
export function lastPartOf(path: string): string {
  return path.split(/[\\/]/).findLast(Boolean) ?? '';
}
