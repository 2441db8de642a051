/*
 * Draws the buttons that switch between workspaces and reports a click through `onViewModeChange`;
 * the current one comes back in as `viewMode`, so no choice is held here. The interface mode
 * decides which entries are offered. The open sidebar shows them in a row with a highlight that
 * slides to the current one, the collapsed sidebar as icons with tooltips.
 */
import { FolderOpen, Hammer, House, type LucideIcon, SlidersHorizontal } from 'lucide-react';
import { useStore } from 'zustand';
import {
  interfaceModeStore,
  isWorkspaceVisible,
  useTranslation,
  type WorkspaceMode,
} from '../../window/index.ts';
import { WithTooltip } from './WithTooltip.tsx';

/**
 * The order here is the order on screen. `satisfies` checks each id against `WorkspaceMode`, while
 * `as const` keeps the exact label keys for `t`.
 */
const sidebarWorkspaces = [
  { id: 'home', labelKey: 'workspace.home', icon: House },
  { id: 'browse', labelKey: 'workspace.browse', icon: FolderOpen },
  { id: 'operate', labelKey: 'workspace.operate', icon: SlidersHorizontal },
  { id: 'build', labelKey: 'workspace.build', icon: Hammer },
] as const satisfies { id: WorkspaceMode; labelKey: string; icon: LucideIcon }[];

interface Props {
  isOpen: boolean;
  viewMode: WorkspaceMode;
  onViewModeChange: (mode: WorkspaceMode) => void;
}

/** The workspaces that the user works with: side by side, or as a column of icons in the collapsed sidebar. */
export function WorkspaceSwitcher({ isOpen, viewMode, onViewModeChange }: Props) {
  const { t } = useTranslation();
  const mode = useStore(interfaceModeStore);
  // The current workspace stays in the list even when the interface mode hides it, so the switcher
  // does not lose the entry the user is in.
  const entries = sidebarWorkspaces.filter(({ id }) => id === viewMode || isWorkspaceVisible(mode, id));
  // This is -1 when `viewMode` is none of the workspaces above; the highlight is then left out.
  const active = entries.findIndex(({ id }) => id === viewMode);

  if (!isOpen)
    return (
      <nav aria-label={t('workspace.aria')} className="flex flex-col items-center gap-1">
        {entries.map(({ id, labelKey, icon: Icon }) => (
          <WithTooltip key={id} text={t(labelKey)} side="right">
            <button
              type="button"
              aria-label={t('sidebar.workspaceAria', { label: t(labelKey) })}
              aria-pressed={id === viewMode}
              onClick={() => onViewModeChange(id)}
              className="grid size-9 place-items-center rounded-md text-muted transition-colors hover:bg-hover hover:text-ink aria-pressed:bg-selected aria-pressed:text-ink"
            >
              <Icon aria-hidden className="size-4" />
            </button>
          </WithTooltip>
        ))}
      </nav>
    );

  // Four entries give a share of 25%. A percentage in `translate` counts from the highlight's own
  // width, so the entry at index 2 is reached with 200%, half way along the row. This needs
  // buttons of equal width without gaps. `Math.max` avoids a division by zero.
  const share = 100 / Math.max(1, entries.length);
  return (
    <nav aria-label={t('workspace.aria')} className="relative flex">
      {active >= 0 && (
        <div
          aria-hidden
          className="absolute inset-y-0 left-0 rounded-md bg-selected transition-[translate] duration-medium"
          style={{ width: `${share}%`, translate: `${active * 100}%` }}
        />
      )}
      {entries.map(({ id, labelKey, icon: Icon }) => (
        <button
          key={id}
          type="button"
          aria-label={t('sidebar.workspaceAria', { label: t(labelKey) })}
          aria-current={id === viewMode ? 'page' : undefined}
          onClick={() => onViewModeChange(id)}
          className="relative flex min-w-0 flex-1 flex-col items-center gap-0.5 rounded-md px-1 py-1.5 text-2xs text-muted transition-colors hover:text-ink aria-[current]:font-medium aria-[current]:text-ink"
        >
          <Icon aria-hidden className="size-4" />
          <span className="max-w-full truncate">{t(labelKey)}</span>
        </button>
      ))}
    </nav>
  );
}
