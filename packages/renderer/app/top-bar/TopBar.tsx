/*
 * Lays out the window's top bar in three columns and holds the state that opens its dialogs.
 * Requests come in two ways: controls in the bar call their callbacks directly, and code elsewhere
 * sends a 'mirelo:topbar-action' window event whose name is looked up in `actions`. Three dialogs
 * share one state value, the AWS CLI terminal opens through its own store, and the search and the
 * log-out question are opened by passing a fresh number down to the component that owns them.
 * Features found by the search go back out through `onViewModeChange`.
 */
import { PanelLeft } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { LazyStorageLensDialog } from '../../bucket-settings/index.ts';
import { LazyAwsCliTerminalDialog } from '../../code-runner/index.ts';
import {
  AwsProfileSwitcher,
  cliDialogStore,
  ProfileAuthenticateHost,
  RegionChip,
  requestProfileAuthentication,
} from '../../connections/index.ts';
import { IconButton, mergeClassNames, Separator, useToast } from '../../ui/index.ts';
import {
  type CatalogEntry,
  freshToken,
  type NavigateWorkspace,
  openWorkspaceTarget,
  recordRecentCommand,
  subscribeWindowEvent,
  useAreaVisible,
  type WorkspaceMode,
} from '../../window/index.ts';
import { ContactSupportDialog } from '../diagnostics/ContactSupportDialog.tsx';
import { ProfileMenu } from '../diagnostics/ProfileMenu.tsx';
import { LanguageDialog } from '../language/LanguageDialog.tsx';
import { BrandMark } from '../theme/BrandMark.tsx';
import { PaletteButton } from './PaletteButton.tsx';
import { SearchAcrossBuckets } from './SearchAcrossBuckets.tsx';
import { TopBarOverflowMenu } from './TopBarOverflowMenu.tsx';
import { TransfersToolbarButton } from './TransfersToolbarButton.tsx';
import { usePaletteShortcut } from './usePaletteShortcut.ts';

export interface TopBarProps {
  onToggleSidebar: () => void;
  /** Opens the bucket at the folder that holds the key; without it there is no search. */
  onNavigate?: ((bucket: string, key: string) => void) | undefined;
  /** Where the user is, for the AWS CLI terminal. */
  contextBucket?: string | undefined;
  contextPrefix?: string | undefined;
  /**
   * Handed on to the profile menu; the bar itself does not branch on it.
   */
  viewMode: WorkspaceMode;
  /**
   * Serves both the profile menu and the features opened from the search.
   */
  onViewModeChange: NavigateWorkspace;
}

/**
 * Reads the store at the moment of the call, so the bar does not subscribe to it. The window
 * action and the tools menu share this function.
 */
const openCli = () => cliDialogStore.getState().openCLI();

/** The bar over the whole window, with the dialogs that its controls and `requestTopBarAction` open. */
export function TopBar({
  onToggleSidebar,
  onNavigate,
  contextBucket,
  contextPrefix,
  viewMode,
  onViewModeChange,
}: TopBarProps) {
  const { push } = useToast();
  // One value for three dialogs, so at most one of them is open; undefined means none.
  const [dialog, setDialog] = useState<'language' | 'support' | 'storage-lens'>();
  // Undefined until the first request. A fresh token for each request lets the same action open
  // the search again after it was closed; the log-out request below works alike.
  const [searchRequest, setSearchRequest] = useState<number>();
  const [logOutRequest, setLogOutRequest] = useState<number>();
  const showDataTools = useAreaVisible('data');
  const showAutomationTools = useAreaVisible('automation');
  // Ignores the value that `onOpenChange` passes, so whatever these dialogs report closes them.
  // Opening goes through `setDialog` with a name.
  const closeDialog = () => setDialog(undefined);
  usePaletteShortcut();

  // Keyed by the action names that the window event carries, and rebuilt on each render so that
  // the search entry sees the current `onNavigate`.
  const actions: Record<string, () => void> = {
    'storage-lens': () => setDialog('storage-lens'),
    'aws-cli': openCli,
    language: () => setDialog('language'),
    support: () => setDialog('support'),
    'search-across-buckets': () =>
      onNavigate
        ? setSearchRequest(freshToken())
        : push({ title: 'Sign in first', message: 'Connect an AWS profile to search across buckets.' }),
    'log-out': () => setLogOutRequest(freshToken()),
  };
  // An effect event calls the `actions` of the latest render, although the subscription below is
  // made once. Captured directly, they would keep the first render's `onNavigate`, and the search
  // could go on asking for a sign-in after a profile is connected. A name without an entry does
  // nothing.
  const act = useEffectEvent((action: string) => actions[action]?.());
  // What subscribing returns serves as the effect's cleanup, so the listener goes away with the
  // bar.
  useEffect(() => subscribeWindowEvent('mirelo:topbar-action', ({ action }) => act(action)), []);

  // Takes global features that lead to a workspace. Others return before the recording, so they do
  // not enter the recent commands from here.
  const openFeature = ({ id, scope, target }: CatalogEntry) => {
    if (scope !== 'global' || target.kind !== 'workspace') return;
    recordRecentCommand(id);
    openWorkspaceTarget(target, onViewModeChange);
  };

  return (
    <header
      data-slot="top-bar"
      className="grid h-11 shrink-0 grid-cols-[auto_minmax(0,1fr)_auto] items-center gap-3 px-2"
    >
      <div data-slot="top-bar-brand" className="flex min-w-0 items-center gap-2">
        <IconButton label="Toggle Sidebar" onClick={onToggleSidebar}>
          <PanelLeft aria-hidden />
        </IconButton>
        <BrandMark className="size-6" />
        <div className="min-w-0 max-md:sr-only">
          <h1 className="truncate font-semibold text-sm leading-4">Corvane</h1>
          <p className="truncate text-2xs text-muted leading-3.5">By Ondrith</p>
        </div>
      </div>

      <div
        data-slot="top-bar-center"
        className={mergeClassNames(
          'flex min-w-0 items-center justify-center gap-2 *:data-[slot=search-across-buckets]:min-w-0',
          // The open search needs the palette button's place, and its results fit into a narrow window.
          'has-data-[slot=search-panel]:*:data-[slot=button]:hidden max-lg:**:data-[slot=search-panel]:w-full',
        )}
      >
        {onNavigate && (
          <SearchAcrossBuckets
            onNavigate={onNavigate}
            openRequest={searchRequest}
            onOpenFeature={openFeature}
          />
        )}
        <PaletteButton />
      </div>

      <div data-slot="top-bar-actions" className="flex items-center justify-end gap-1">
        <TransfersToolbarButton />
        {/* biome-ignore lint/a11y/useSemanticElements: A fieldset is for a form's fields. */}
        <div
          data-slot="top-bar-connection"
          role="group"
          aria-label="Connection"
          className="flex items-center gap-2"
        >
          <RegionChip />
          <ProfileAuthenticateHost />
          <AwsProfileSwitcher />
        </div>
        <TopBarOverflowMenu
          showDataTools={showDataTools}
          showAutomationTools={showAutomationTools}
          onOpenStorageLens={() => setDialog('storage-lens')}
          onOpenCli={openCli}
          onOpenLanguage={() => setDialog('language')}
          onAddProfile={requestProfileAuthentication}
        />
        <Separator orientation="vertical" className="mx-1 hidden h-5 lg:block" />
        <ProfileMenu
          viewMode={viewMode}
          onViewModeChange={onViewModeChange}
          onOpenSupport={() => setDialog('support')}
          logOutRequest={logOutRequest}
        />
      </div>

      <LazyAwsCliTerminalDialog contextBucket={contextBucket} contextPrefix={contextPrefix} />
      <LanguageDialog open={dialog === 'language'} onOpenChange={closeDialog} />
      <LazyStorageLensDialog open={dialog === 'storage-lens'} onOpenChange={closeDialog} />
      <ContactSupportDialog open={dialog === 'support'} onOpenChange={closeDialog} />
    </header>
  );
}
