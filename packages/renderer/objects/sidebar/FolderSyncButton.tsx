import { FolderSync } from 'lucide-react';
import { AttentionDot, Button } from '../../ui/index.ts';
import { sendWindowEvent, useTranslation } from '../../window/index.ts';
import { WithTooltip } from './WithTooltip.tsx';

interface Props {
  isSidebarOpen: boolean;
  /** What of Folder Sync waits for the user, in a few words. */
  waiting: string | undefined;
}

/** Opens folder sync, and shows whether anything of it waits for the user. */
export function FolderSyncButton({ isSidebarOpen, waiting }: Props) {
  const { t } = useTranslation();
  const label = t('sidebar.folderSync');
  const name = waiting ? `${label}: ${waiting}` : label;
  return (
    <WithTooltip text={name} side={isSidebarOpen ? 'top' : 'right'}>
      <Button
        variant="ghost"
        size={isSidebarOpen ? 'default' : 'icon'}
        aria-label={name}
        onClick={() => sendWindowEvent('mirelo:open-folder-sync')}
        className={isSidebarOpen ? 'w-full justify-start gap-2 px-2 font-normal' : 'mx-auto flex size-9'}
      >
        <span className="relative">
          <FolderSync aria-hidden className="text-muted" />
          {waiting && <AttentionDot className="-top-1 -right-1" />}
        </span>
        {isSidebarOpen && label}
      </Button>
    </WithTooltip>
  );
}
