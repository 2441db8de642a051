/*
 * Adds two rows and a separator to the menu while the interface mode is `essentials`, and nothing
 * in any other mode. One row opens the picker, the other shows everything and offers to undo that
 * in a toast.
 */
import { Eye, ListChecks } from 'lucide-react';
import { useStore } from 'zustand';
import { DropdownMenuItem, DropdownMenuSeparator, useToast } from '../../ui/index.ts';
import { interfaceModeLabel, interfaceModeStore } from '../../window/index.ts';
import { MenuText } from './MenuText.tsx';

/** While the window shows only what the user works with: says so, and leads to the rest. */
export function EssentialsControl() {
  // Both hooks stand before the early return, because React needs the same hooks on each render.
  const { push } = useToast();
  const state = useStore(interfaceModeStore);
  if (state.mode !== 'essentials') return null;
  const areas = interfaceModeLabel(state);

  // The toast holds the store's own function, so Undo does not need these rows to be still there.
  const showEverything = () => {
    state.showEverything();
    push({
      title: 'Showing everything',
      message: 'Every workspace and tool is visible again.',
      variant: 'success',
      action: { label: 'Undo', onClick: state.enableEssentials },
    });
  };
  return (
    <>
      <DropdownMenuItem
        data-slot="essentials-control"
        aria-label={`Showing Essentials for ${areas}. Choose what you use S3 for`}
        onSelect={state.openPicker}
      >
        <ListChecks aria-hidden />
        <MenuText title="Showing Essentials" detail={`${areas} · Choose what you use S3 for`} />
      </DropdownMenuItem>
      <DropdownMenuItem data-testid="essentials-show-everything" onSelect={showEverything}>
        <Eye aria-hidden />
        <MenuText title="Show everything" detail="Every workspace and tool" />
      </DropdownMenuItem>
      <DropdownMenuSeparator />
    </>
  );
}
