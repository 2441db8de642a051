import {
  Calculator,
  CodeXml,
  Eraser,
  Info,
  Layers,
  type LucideIcon,
  MoreHorizontal,
  ShieldCheck,
  Split,
  Trash2,
} from 'lucide-react';
import {
  Button,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '../../ui/index.ts';
import { sendWindowEvent, useAreaVisible, useTranslation } from '../../window/index.ts';
import { WithTooltip } from './WithTooltip.tsx';

interface Props {
  bucket: string;
  /** Whether the Tab key stops at it. */
  isTabStop: boolean;
}

/** What can be done with a bucket of the sidebar. Each choice does the same as the command palette's. */
export function BucketMenu({ bucket, isTabStop }: Props) {
  const { t } = useTranslation();
  const runsCode = useAreaVisible('automation');
  const hasSecurity = useAreaVisible('security');
  const item = (
    action: string,
    Icon: LucideIcon,
    label: string,
    variant: 'default' | 'destructive' = 'default',
  ) => (
    <DropdownMenuItem
      variant={variant}
      onSelect={() => sendWindowEvent('mirelo:sidebar-action', { action, bucket })}
    >
      <Icon aria-hidden />
      {label}
    </DropdownMenuItem>
  );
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
        <DropdownMenuLabel>{t('sidebar.row.notHereYet')}</DropdownMenuLabel>
        {item('bucket-properties', Info, t('sidebar.row.properties'))}
        {item('cost-estimate', Calculator, t('sidebar.row.costEstimate'))}
        {(runsCode || hasSecurity) && <DropdownMenuSeparator />}
        {runsCode && item('execute-code', CodeXml, t('sidebar.row.executeCode'))}
        {hasSecurity && (
          <>
            {item('access-control', ShieldCheck, t('sidebar.row.accessControl'))}
            {item('storage-class', Layers, t('sidebar.row.storageClass'))}
            {item('multipart-uploads', Split, t('sidebar.row.multipartUploads'))}
          </>
        )}
        <DropdownMenuSeparator />
        {item('empty-bucket', Eraser, t('sidebar.row.empty'), 'destructive')}
        <DropdownMenuSeparator />
        {item('delete-bucket', Trash2, t('sidebar.row.delete'), 'destructive')}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
