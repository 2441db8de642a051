import type { StartUploadsRequest, UploadItem, UploadSelection } from '@corvane/bridge/transfers/uploads.ts';
import { answerOf } from '../../answers/answerOf.ts';
import { ReviewDeclined, useChange } from '../../requests/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { lastPartOf } from '../../text/lastPartOf.ts';
import { startErrorOf, UploadStartError } from './uploadStartError.ts';

type Place = Pick<StartUploadsRequest, 'bucketName' | 's3BasePrefix'>;

export interface UploadRequest extends Place {
  /** Without any, the user is asked for them. */
  items?: UploadItem[] | undefined;
  /** There is a folder among the items. */
  containsDirectory?: boolean | undefined;
  /** What he can choose then: files, unless this says otherwise. */
  selection?: UploadSelection | undefined;
}

/** What is known of the chosen items before they are uploaded. */
interface Selection {
  items: UploadItem[];
  bytes?: number | undefined;
  fileCount?: number | undefined;
  containsDirectory: boolean;
}

/** Has the user choose what to upload, unless it is given, and confirm it. Settles when the uploads have begun. */
export function useStartUploads() {
  const start = useChange({
    request: ({ bucketName, s3BasePrefix, items }: Place & Selection) =>
      hand({ bucketName, s3BasePrefix, items }),
    name: 'Upload',
    review: ({ bucketName, s3BasePrefix, ...chosen }) => ({
      operation: 's3-upload',
      resource: `s3://${bucketName}/${s3BasePrefix}`,
      usage: chosen.containsDirectory ? {} : { bytes: chosen.bytes, objectCount: chosen.fileCount },
      details: describeSelection(chosen),
    }),
  });
  return async ({ items, containsDirectory = false, selection = 'files', ...place }: UploadRequest) => {
    const chosen = items?.length ? { items, containsDirectory } : await choose(selection);
    try {
      await start({ ...place, ...chosen });
    } catch (error) {
      throw error instanceof ReviewDeclined ? startErrorOf(error, '') : error;
    }
  };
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
  try {
    await answerOf(api.startFileUploads(request), 'Failed to start file uploads in the main process.');
  } catch (error) {
    throw startErrorOf(error, 'Failed to communicate with the main process to start uploads.');
  }
}

function describeSelection({ items, fileCount = items.length, containsDirectory }: Selection): string[] {
  return [
    `${formatCount(items.length)} selected item(s)`,
    containsDirectory
      ? 'Folder contents are resolved after approval; request and storage totals are usage-dependent.'
      : `${formatCount(fileCount)} file(s) selected`,
  ];
}
