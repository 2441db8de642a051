/*
 * Renders the menu behind the bar's "Application tools" button. What the rows do comes from
 * outside: the bar passes callbacks for its dialogs, while the transfers panel and the use-case
 * picker are opened through shared window state. Which rows appear depends on the two visibility
 * flags and on the interface mode, and the transfer counts feed both the dot on the button and the
 * text of the Transfers row.
 */
import { ArrowDownUp, ChartPie, Ellipsis, Languages, ListChecks, SquareTerminal } from 'lucide-react';
import { useStore } from 'zustand';
import type { AuthMethod } from '../../connections/index.ts';
import {
  AttentionDot,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
  IconButton,
} from '../../ui/index.ts';
import { interfaceModeStore, openTransfersPanel } from '../../window/index.ts';
import { AddProfileMenu } from './AddProfileMenu.tsx';
import { EssentialsControl } from './EssentialsControl.tsx';
import { MenuText } from './MenuText.tsx';
import { ThemeMenu } from './ThemeMenu.tsx';
import { type TransferActivity, useTransferActivity } from './useTransferActivity.ts';

/**
 * The flags decide whether a row exists at all, not whether it is enabled. The callbacks open
 * dialogs that the bar owns, so those outlast the closing of this menu.
 */
interface TopBarOverflowMenuProps {
  showDataTools: boolean;
  showAutomationTools: boolean;
  onOpenStorageLens: () => void;
  onOpenCli: () => void;
  onOpenLanguage: () => void;
  onAddProfile: (kind: AuthMethod) => void;
}

/** The tools and settings that concern the whole program. */
export function TopBarOverflowMenu({
  showDataTools,
  showAutomationTools,
  onOpenStorageLens,
  onOpenCli,
  onOpenLanguage,
  onAddProfile,
}: TopBarOverflowMenuProps) {
  // Same hook as the toolbar button, so the two cannot disagree about the counts.
  const activity = useTransferActivity();
  // The picker's row is left out in 'essentials' mode, where `EssentialsControl` stands at the top
  // of the menu.
  const { mode, openPicker } = useStore(interfaceModeStore);
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <IconButton data-slot="top-bar-overflow" label="Application tools" title="More" className="relative">
          <Ellipsis aria-hidden />
          {activity.isStuck && <AttentionDot data-testid="top-bar-overflow-attention" />}
        </IconButton>
      </DropdownMenuTrigger>
      <DropdownMenuContent data-testid="top-bar-overflow-menu" align="end" className="w-72">
        <EssentialsControl />
        <DropdownMenuItem data-testid="overflow-transfers" onSelect={openTransfersPanel}>
          <ArrowDownUp aria-hidden />
          <MenuText title="Transfers" detail={transfersDetail(activity)} />
        </DropdownMenuItem>
        <DropdownMenuSeparator />
        {showDataTools && (
          <DropdownMenuItem onSelect={onOpenStorageLens}>
            <ChartPie aria-hidden />
            <MenuText title="Storage Lens" detail="Account analytics" />
          </DropdownMenuItem>
        )}
        {showAutomationTools && (
          <DropdownMenuItem onSelect={onOpenCli}>
            <SquareTerminal aria-hidden />
            <MenuText title="AWS CLI" detail="Open terminal" />
          </DropdownMenuItem>
        )}
        <DropdownMenuItem onSelect={onOpenLanguage}>
          <Languages aria-hidden />
          <MenuText title="Language" detail="Interface locale" />
        </DropdownMenuItem>
        {mode !== 'essentials' && (
          <DropdownMenuItem onSelect={openPicker}>
            <ListChecks aria-hidden />
            <MenuText title="What I use S3 for" detail="Essentials or everything" />
          </DropdownMenuItem>
        )}
        <DropdownMenuSeparator />
        <ThemeMenu />
        <AddProfileMenu onAddProfile={onAddProfile} />
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/**
 * Running transfers come first: 3 active and 1 waiting give "3 active, 1 need attention", while 0
 * active and 4 waiting give "4 paused or need attention". With neither, the row describes itself,
 * even while an object is being downloaded for editing, since that is in neither count.
 */
function transfersDetail({ active, attention }: TransferActivity): string {
  if (active > 0) return `${active} active${attention > 0 ? `, ${attention} need attention` : ''}`;
  return attention > 0 ? `${attention} paused or need attention` : 'Uploads, downloads and moves';
}
