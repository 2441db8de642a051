/*
 * Lists the capabilities grouped by workspace, narrowed either by the interface mode or by a typed
 * search. One list of groups is worked out on each drawing from the catalogue, the mode store and
 * the query, and a click goes through open, which picks between a tool, a window event and a
 * navigation. Hidden capabilities turn up only in a search, where they are marked and can still be
 * opened.
 */
import { ArrowUpRight, SearchX } from 'lucide-react';
import { useRef, useState } from 'react';
import { useStore } from 'zustand';
import { Button, SearchField, useToast } from '../../ui/index.ts';
import {
  areaLabel,
  type CatalogRisk,
  interfaceModeStore,
  type NavigateWorkspace,
  sendWindowEvent,
} from '../../window/index.ts';
import {
  capabilitiesOfWorkspace,
  capabilityAreas,
  capabilityDestination,
  capabilityRiskLabels,
  isCapabilityVisible,
  matchesQuery,
} from './capabilities.ts';
import type { Capability } from './capabilityCatalog.ts';
import { homeWorkspaceCards } from './workspaceCards.ts';

/**
 * onOpenTool gets the capability's id unchanged, such as "batch".
 */
interface CapabilityDirectoryProps {
  onNavigate: NavigateWorkspace;
  onOpenTool(tool: string): void;
}

/** Everything that the program can do, by workspace and with a search. */
export function CapabilityDirectory({ onNavigate, onOpenTool }: CapabilityDirectoryProps) {
  const { push } = useToast();
  // Takes the whole store, so that revealing an area from the toast redraws the list and drops the
  // "Hidden in Essentials" mark at once.
  const state = useStore(interfaceModeStore);
  const [typed, setTyped] = useState('');
  // The field keeps the text as typed, while the search uses it trimmed, so spaces alone count as
  // no search.
  const query = typed.trim();
  const search = useRef<HTMLInputElement>(null);

  // A query replaces the visibility check instead of adding to it, which is how a search for "cdn"
  // finds a capability that the plain list leaves out. Workspaces with nothing to list lose their
  // heading too, and no groups at all brings up the empty message.
  const groups = homeWorkspaceCards
    .map((card) => ({
      ...card,
      capabilities: capabilitiesOfWorkspace(card.id).filter((capability) =>
        query ? matchesQuery(capability, query) : isCapabilityVisible(state, capability),
      ),
    }))
    .filter(({ capabilities }) => capabilities.length > 0);

  // Opens a capability by its id. The toast about a hidden one only informs: the code goes on and
  // opens it in the same click.
  const open = (capability: Capability) => {
    const { id, title, section } = capability;
    // The first area other than "core" is the one that the toast names and its button reveals. A
    // capability with core alone has no such area and gives no toast.
    const area = capabilityAreas(capability).find((each) => each !== 'core');
    if (area && !isCapabilityVisible(state, capability)) {
      push({
        title: `${title} is hidden in Essentials`,
        message: 'It stays reachable from Home search and the command palette.',
        action: { label: `Always show ${areaLabel(area)}`, onClick: () => state.revealArea(area) },
      });
    }
    // These ids are compared as plain text and must match the catalogue. An id that matches none
    // of the branches falls through to the last one and navigates to its workspace, with its
    // section if it has one.
    if (['batch', 'glacier-restore', 'time-travel'].includes(id)) onOpenTool(id);
    else if (id === 'folder-sync') sendWindowEvent('mirelo:open-folder-sync');
    else if (id === 'multi-search')
      sendWindowEvent('mirelo:topbar-action', { action: 'search-across-buckets' });
    else void onNavigate(capabilityDestination(capability), section);
  };

  return (
    <section className="scroll-mt-7">
      <div className="flex flex-wrap items-end justify-between gap-x-8 gap-y-3">
        <div>
          <h2 className="font-semibold text-base">All capabilities</h2>
          <p className="text-muted">
            Search the complete product directory. Each feature opens in its canonical workspace.
          </p>
        </div>
        <SearchField
          ref={search}
          className="w-64"
          label="Search all capabilities"
          placeholder="Search tools and workflows…"
          value={typed}
          onChange={({ target }) => {
            setTyped(target.value);
            // What is found stands below, where the window often ends.
            target.closest('section')?.scrollIntoView();
          }}
          onClear={() => setTyped('')}
        />
      </div>
      {groups.map(({ id, label, icon: Icon, capabilities }) => (
        <div key={id} className="mt-6">
          <h3 className="flex items-center gap-2 border-line border-b pb-2 font-medium">
            <Icon aria-hidden className="size-4 text-muted" />
            {label}
          </h3>
          <ul className="-mx-3 mt-1 grid grid-cols-[repeat(auto-fill,minmax(16rem,1fr))]">
            {capabilities.map((capability) => (
              <li key={capability.id} className="flex">
                <CapabilityButton
                  capability={capability}
                  isHidden={!isCapabilityVisible(state, capability)}
                  onOpen={() => open(capability)}
                />
              </li>
            ))}
          </ul>
        </div>
      ))}
      {groups.length === 0 && (
        <div className="flex flex-col items-center gap-3 py-12 text-center">
          <SearchX aria-hidden className="size-5 text-muted" />
          <p role="status">No capabilities match “{query}”</p>
          <Button
            size="sm"
            variant="outline"
            onClick={() => {
              setTyped('');
              // The button goes with the text.
              search.current?.focus();
            }}
          >
            Clear search
          </Button>
        </div>
      )}
    </section>
  );
}

/** What can do harm stands out. */
const riskColours: Partial<Record<CatalogRisk, string>> = {
  destructive: 'text-danger',
  production: 'text-warning',
};

/**
 * isHidden can be true only among search results, since the list without a query holds visible
 * capabilities alone.
 */
interface CapabilityButtonProps {
  capability: Capability;
  isHidden: boolean;
  onOpen(): void;
}

/**
 * Draws one capability as a single large button. A risk without an entry in riskColours gets no
 * class of its own and keeps the muted colour of its line.
 */
function CapabilityButton({ capability, isHidden, onOpen }: CapabilityButtonProps) {
  const { title, description, risk, requiresBucket } = capability;
  return (
    <button
      type="button"
      className="group flex w-full flex-col rounded-md p-3 text-left transition-colors hover:bg-hover"
      onClick={onOpen}
    >
      <span className="flex w-full items-center gap-1 font-medium">
        {title}
        <ArrowUpRight
          aria-hidden
          className="size-3.5 text-muted opacity-0 transition-opacity group-hover:opacity-100 group-focus-visible:opacity-100"
        />
      </span>
      <span className="mt-0.5 text-pretty text-muted text-xs">{description}</span>
      <span className="mt-1.5 flex flex-wrap gap-x-3 text-2xs text-muted">
        <span className={riskColours[risk]}>{capabilityRiskLabels[risk]}</span>
        {requiresBucket && <span>Bucket required</span>}
        {isHidden && <span>Hidden in Essentials</span>}
      </span>
    </button>
  );
}
