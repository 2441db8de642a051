/*
 * Draws a notice while the interface mode is "essentials", and nothing in any other mode. It
 * counts the catalogue entries that the mode hides and hands the store's own actions to its two
 * buttons, so a change of mode there redraws or removes it.
 */
import { Blocks } from 'lucide-react';
import { useStore } from 'zustand';
import { Button } from '../../ui/index.ts';
import { interfaceModeLabel, interfaceModeStore } from '../../window/index.ts';
import { isCapabilityVisible } from './capabilities.ts';
import { capabilityCatalog } from './capabilityCatalog.ts';

/** Says that the window shows only what the user works with, and offers the rest. */
export function EssentialsBanner() {
  const state = useStore(interfaceModeStore);
  if (state.mode !== 'essentials') return null;
  // Counted over the whole catalogue by the same check that the directory uses, so the two agree:
  // with 22 capabilities and 9 listed, this gives 13.
  const hidden = capabilityCatalog.filter((capability) => !isCapabilityVisible(state, capability)).length;
  return (
    <section
      aria-label="Essentials mode"
      className="flex items-start gap-3 rounded-lg border border-line p-3"
    >
      <Blocks aria-hidden className="mt-0.5 size-4 shrink-0 text-accent" />
      <div className="min-w-0 flex-1">
        <h2 className="font-semibold">Showing Essentials</h2>
        <p className="text-pretty text-muted">
          {interfaceModeLabel(state)}. {hidden} more {hidden === 1 ? 'capability is' : 'capabilities are'}{' '}
          hidden but still reachable from search and the command palette.
        </p>
      </div>
      <div className="flex shrink-0 gap-1">
        <Button size="sm" variant="ghost" onClick={state.openPicker}>
          Change
        </Button>
        <Button size="sm" variant="outline" onClick={state.showEverything}>
          Show everything
        </Button>
      </div>
    </section>
  );
}
