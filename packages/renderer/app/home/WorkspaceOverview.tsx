/*
 * Draws one card for each workspace that the interface mode shows, with its purpose, a count and a
 * button that navigates there. The cards come from the same list that groups the capability
 * directory, so names and order agree in both.
 */
import { ArrowRight } from 'lucide-react';
import { useStore } from 'zustand';
import { IconButton } from '../../ui/index.ts';
import { interfaceModeStore, isWorkspaceVisible, type NavigateWorkspace } from '../../window/index.ts';
import { capabilitiesOfWorkspace } from './capabilities.ts';
import { homeWorkspaceCards } from './workspaceCards.ts';

/** What each workspace is for. */
export function WorkspaceOverview({ onNavigate }: { onNavigate: NavigateWorkspace }) {
  const state = useStore(interfaceModeStore);
  return (
    <section
      aria-label="Workspace overview"
      className="flex @2xl:flex-row flex-col divide-line rounded-lg border border-line @2xl:divide-x @max-2xl:divide-y"
    >
      {homeWorkspaceCards
        .filter(({ id }) => isWorkspaceVisible(state, id))
        .map(({ id, label, description, icon: Icon }) => (
          <div key={id} className="flex flex-1 gap-3 p-3">
            <Icon aria-hidden className="mt-0.5 size-4 shrink-0 text-accent" />
            <div className="min-w-0 flex-1">
              <div className="flex flex-wrap items-baseline gap-x-2">
                <h2 className="font-semibold">{label}</h2>
                <span className="text-2xs text-muted">{capabilitiesOfWorkspace(id).length} capabilities</span>
              </div>
              <p className="text-pretty text-muted text-xs">{description}</p>
            </div>
            <IconButton
              label={`Open ${label}`}
              compact
              className="-mt-1 -mr-1"
              onClick={() => onNavigate(id)}
            >
              <ArrowRight aria-hidden />
            </IconButton>
          </div>
        ))}
    </section>
  );
}
