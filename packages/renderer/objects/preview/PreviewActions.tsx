/*
 * Draws the buttons for downloading an object, copying its ARN and making a link to it. Download
 * and link wait until the object could be read, whereas the ARN is made from the address alone and
 * can be copied without that. The obstacle does two jobs: its text tells the reason in the label
 * and title, and its presence keeps a click from reaching onMakeLink.
 */
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { Copy, Download, Link } from 'lucide-react';
import { useCapabilityObstacle } from '../../connections/index.ts';
import { type DownloadNotices, useDownloadObject, useDownloadProgress } from '../../transfers/index.ts';
import { IconButton, shortenName } from '../../ui/index.ts';
import { useCopyArn } from '../addresses/useCopyArn.ts';

const downloadNotices: DownloadNotices = {
  done: (key, filePath) => ({
    title: 'Download Complete',
    message: `Object '${shortenName(key)}' downloaded to ${filePath}.`,
  }),
  failed: (key, reason) => `Failed to download '${shortenName(key)}'. ${reason}`,
};

interface Props {
  object: ObjectAddress;
  /** Whether the object could be read. */
  isThere: boolean;
  onMakeLink: () => void;
}

/** What can be done with a previewed object, whatever is in it. */
export function PreviewActions({ object, isThere, onMakeLink }: Props) {
  const copyArn = useCopyArn();
  const download = useDownloadObject(downloadNotices);
  // Looked up by the object's address, so the button's state does not depend on a click made here.
  const progress = useDownloadProgress(object);
  /** Why no links can be made. */
  const obstacle = useCapabilityObstacle('presignedUrls');
  return (
    <>
      <IconButton
        label="Download"
        title={progress.isDownloading ? progress.text : 'Download object'}
        disabled={!isThere}
        loading={progress.isDownloading}
        onClick={() => download(object)}
      >
        <Download />
      </IconButton>
      <IconButton
        label="Copy ARN"
        title="Copy object ARN"
        onClick={() => copyArn(object.bucketName, object.key)}
      >
        <Copy />
      </IconButton>
      <IconButton
        label={`Generate presigned URL${obstacle ? ` (${obstacle})` : ''}`}
        title={obstacle ?? 'Generate presigned URL'}
        disabled={!isThere}
        aria-disabled={obstacle !== undefined}
        onClick={() => {
          // The aria-disabled attribute by itself stops no click, so the obstacle has to be
          // checked here too.
          if (!obstacle) onMakeLink();
        }}
      >
        <Link />
      </IconButton>
    </>
  );
}
