/*
 * Renders a row button that starts the download of one version and, while it runs, shows a busy
 * state with the progress as its hint. The label and tab index go to the button unchanged, so the
 * row decides both.
 */
import type { VersionAddress } from '@corvane/bridge/bucket-settings/versions.ts';
import { Download } from 'lucide-react';
import { useDownloadObject, useDownloadProgress } from '../../transfers/index.ts';
import { RowButton } from '../../ui/index.ts';

interface Props {
  version: VersionAddress;
  label: string;
  tabIndex?: number;
}

/** Saves a past version on this computer, and shows how far that is. */
export function DownloadVersionButton({ version, ...rest }: Props) {
  const download = useDownloadObject();
  const { isDownloading, text } = useDownloadProgress(version);
  return (
    <RowButton
      hint={isDownloading ? text : 'Download this version'}
      icon={Download}
      isBusy={isDownloading}
      onClick={() => download(version)}
      {...rest}
    />
  );
}
