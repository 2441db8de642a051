/*
 * Draws the dots button that lies over a bucket's row and opens a menu of tools for that bucket.
 * One button serves as the trigger of both the tooltip and the menu. A choice changes nothing
 * here: it goes out as a window event with the action and the bucket's name, for a listener to
 * carry out.
 */
import { MoreHorizontal } from 'lucide-react';
import { Button, DropdownMenu, DropdownMenuContent, DropdownMenuTrigger } from '../../ui/index.ts';
import { sendWindowEvent, useToolMenu, useTranslation } from '../../window/index.ts';
import { ToolMenuItems } from '../tools/ToolMenuItems.tsx';
import { WithTooltip } from './WithTooltip.tsx';

interface Props {
  bucket: string;
  /** Whether the Tab key stops at it. */
  isTabStop: boolean;
}

/** What can be done with a bucket of the sidebar. Each choice does the same as the command palette's. */
export function BucketMenu({ bucket, isTabStop }: Props) {
  const { t } = useTranslation();
  return (
    <DropdownMenu modal={false}>
      <WithTooltip text={t('sidebar.row.actions')} side="right">
        <DropdownMenuTrigger asChild>
          <Button
            variant="ghost"
            size="icon"
            tabIndex={isTabStop ? 0 : -1}
            aria-label={t('sidebar.row.actionsFor', { name: bucket })}
            className="absolute top-0.5 right-0.5 size-6 bg-canvas text-muted opacity-0 focus-visible:opacity-100 group-hover/bucket:opacity-100 data-[state=open]:opacity-100"
          >
            <MoreHorizontal aria-hidden />
          </Button>
        </DropdownMenuTrigger>
      </WithTooltip>
      <DropdownMenuContent side="right" align="start">
        <BucketTools bucket={bucket} />
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/**
 * Being a component of its own, it calls `useToolMenu` when the menu's content renders, not along
 * with the row. The empty path and item list make the bucket itself the subject, not something
 * inside it.
 */
function BucketTools({ bucket }: Pick<Props, 'bucket'>) {
  return (
    <ToolMenuItems
      tools={useToolMenu('bucket')}
      subject={{ bucketName: bucket, currentPath: '', items: [] }}
      onChoose={(action) => sendWindowEvent('mirelo:sidebar-action', { action, bucket })}
    />
  );
}
