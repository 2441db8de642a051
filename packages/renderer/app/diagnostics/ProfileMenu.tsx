/*
 * Draws the account menu and holds whether the log-out question is open. The name follows
 * credentialsStore, the version is asked for through api, and the view mode belongs to the caller,
 * which is told of a choice and passes the new mode back in. The Log out item and a new
 * logOutRequest both set isLeaving, and LogOutDialog sets it back on closing.
 */
import { BookOpen, ChevronDown, LifeBuoy, LogOut, Scale, User } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { credentialsStore } from '../../connections/index.ts';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '../../ui/index.ts';
import { useOpenRequest, type WorkspaceMode } from '../../window/index.ts';
import { LogOutDialog } from './LogOutDialog.tsx';
import { profileInitials } from './profileInitials.ts';

export interface ProfileMenuProps {
  viewMode: WorkspaceMode;
  onViewModeChange: (mode: WorkspaceMode) => void;
  onOpenSupport: () => void;
  /** Each new token opens the log-out question. */
  logOutRequest?: number | undefined;
}

/** Says who is signed in, and leads to support, the documentation and the way out. */
export function ProfileMenu({ viewMode, onViewModeChange, onOpenSupport, logOutRequest }: ProfileMenuProps) {
  const connection = useStore(credentialsStore);
  // Trimmed first, so that a name of nothing but spaces counts as no name.
  const profileName = connection.profileName.trim();
  // Kept here because the dialog is drawn beside DropdownMenu, not in it, and so stays when
  // choosing the item closes the menu.
  const [isLeaving, setIsLeaving] = useState(false);
  const version = useAppVersion();
  useOpenRequest(logOutRequest, () => setIsLeaving(true));

  const displayName = profileName || 'Corvane user';
  // Made from the real name and not from displayName, so that the fallback 'Corvane user' gives no
  // initials of its own. Where there are none, the User icon is drawn.
  const initials = profileInitials(profileName);
  // Props for an item that leads to a view; the item of the current view is marked both for the
  // eye and for screen readers. With viewMode 'docs', Documentation gets aria-current 'page' and
  // the selected background, and Legal gets neither.
  const workspace = (mode: WorkspaceMode) => ({
    'aria-current': viewMode === mode ? ('page' as const) : undefined,
    className: viewMode === mode ? 'bg-selected' : undefined,
    onSelect: () => onViewModeChange(mode),
  });
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger
          aria-label={`Open profile menu for ${displayName}`}
          className="flex h-control items-center gap-1 rounded-full pr-1.5 pl-0.5 hover:bg-hover data-[state=open]:bg-hover"
        >
          <span className="grid size-7 place-content-center rounded-full bg-accent font-semibold text-2xs text-on-accent">
            {initials || <User aria-hidden className="size-4" />}
          </span>
          <ChevronDown aria-hidden className="size-3.5 text-muted" />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end" className="w-56">
          <DropdownMenuLabel className="py-1.5">
            <span className="block truncate font-semibold text-ink text-sm">{displayName}</span>
            {profileName && (
              <span className="block font-normal text-muted text-xs">
                {connection.endpointUrl ? 'S3-compatible connection' : 'AWS profile'}
              </span>
            )}
          </DropdownMenuLabel>
          <DropdownMenuSeparator />
          <DropdownMenuItem onSelect={onOpenSupport}>
            <LifeBuoy aria-hidden />
            Contact support
          </DropdownMenuItem>
          <DropdownMenuSeparator />
          <DropdownMenuItem {...workspace('docs')}>
            <BookOpen aria-hidden />
            Documentation
          </DropdownMenuItem>
          <DropdownMenuItem {...workspace('legal')}>
            <Scale aria-hidden />
            Legal
          </DropdownMenuItem>
          {version && (
            <>
              <DropdownMenuSeparator />
              <p data-testid="app-version" className="px-2 py-1 text-muted text-xs">
                Corvane v{version}
              </p>
            </>
          )}
          <DropdownMenuSeparator />
          <DropdownMenuItem variant="destructive" onSelect={() => setIsLeaving(true)}>
            <LogOut aria-hidden />
            Log out
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
      <LogOutDialog open={isLeaving} onOpenChange={setIsLeaving} />
    </>
  );
}

/**
 * Asks on mounting. The version is undefined until the answer comes and stays so if the call
 * fails, and the menu then leaves out its line. White space around the reply is cut off, so '
 * 2.6.0 ' becomes '2.6.0'.
 */
function useAppVersion(): string | undefined {
  const [version, setVersion] = useState<string>();
  useEffect(() => {
    api.getAppVersion().then(
      (reply) => setVersion(reply.trim()),
      () => {},
    );
  }, []);
  return version;
}
