/*
 * Renders one documentation page: its sections, the commands tied to it, related pages and a
 * notice about hidden menus. The commands come from the feature catalog by page id, and that one
 * list feeds both the palette buttons and the notice. Navigation goes back through the caller's
 * callbacks, while the palette and the interface mode are reached through shared stores.
 */
import { ArrowLeft, Command, Link2 } from 'lucide-react';
import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { Badge, Button, InlineNotice, NoticeButton } from '../ui/index.ts';
import {
  type CatalogEntry,
  featureCatalog,
  inspectorStore,
  interfaceModeStore,
  isCatalogEntryVisible,
  setPendingPaletteQuery,
} from '../window/index.ts';
import type { DocsPageRecord, DocsSection } from './docsPage.ts';
import { slugify } from './slugify.ts';

interface Props {
  page: DocsPageRecord;
  /**
   * Serves to look up the titles of related pages, which a page record names by id only.
   */
  allPages: readonly DocsPageRecord[];
  onBack: () => void;
  onNavigate: (id: string) => void;
}

/**
 * Limits the list of palette buttons, not the check for hidden commands.
 */
const mostCommands = 8;

/** The commands whose documentation a page is. */
export const catalogEntriesForDocsPage = (id: string): CatalogEntry[] =>
  featureCatalog.filter(({ docs }) => docs.pageId === id);

/** One page, with the commands that it is about. */
export function DocsPage({ page, allPages, onBack, onNavigate }: Props) {
  const entries = catalogEntriesForDocsPage(page.id);
  // The full entries go on to HiddenNotice. With 11 entries, 8 are listed, yet a hidden eleventh
  // still brings up the notice.
  const commands = entries.slice(0, mostCommands);
  // An id without a page yields an empty array, which flatMap drops: ['a', 'gone'] gives just page
  // a. The block is left out when nothing remains.
  const related = page.relatedPages.flatMap((id) => allPages.find((each) => each.id === id) ?? []);
  return (
    <article className="mx-auto grid max-w-3xl gap-7">
      <header>
        <Button variant="ghost" size="sm" className="-ml-2 mb-3" onClick={onBack}>
          <ArrowLeft aria-hidden />
          Back to contents
        </Button>
        <div>
          <Badge variant="outline">{page.part}</Badge>
        </div>
        <h1 className="mt-2 font-semibold text-xl">{page.title}</h1>
      </header>
      {page.sections.map((section) => (
        <Section key={section.heading} section={section} />
      ))}
      {commands.length > 0 && (
        <Block icon={<Command aria-hidden />} title="Open in the command palette">
          <p className="text-muted">
            Press Cmd+K / Ctrl+K anywhere and search for these, or click one to open the palette on it.
          </p>
          <ul className="mt-2 divide-y divide-line rounded-md border border-line">
            {commands.map(({ id, title, path }) => (
              <li key={id}>
                <button
                  type="button"
                  className="block w-full px-3 py-2 text-left hover:bg-hover"
                  onClick={() => {
                    // The query is set before the palette opens, so it is already waiting when the
                    // palette appears.
                    setPendingPaletteQuery(title);
                    inspectorStore.getState().setPaletteOpen(true);
                  }}
                >
                  <span className="block">{title}</span>
                  <span className="block text-muted text-xs">{path.join(' › ')}</span>
                </button>
              </li>
            ))}
          </ul>
        </Block>
      )}
      {related.length > 0 && (
        <Block icon={<Link2 aria-hidden />} title="Related Topics">
          <div className="flex flex-wrap gap-2">
            {related.map(({ id, title }) => (
              <Button key={id} variant="outline" size="sm" onClick={() => onNavigate(id)}>
                {title}
              </Button>
            ))}
          </div>
        </Block>
      )}
      <HiddenNotice entries={entries} />
    </article>
  );
}

/** Says why a step may name something that the user does not see. It stays in sight, as a link may lead to any section. */
function HiddenNotice({ entries }: { entries: readonly CatalogEntry[] }) {
  // Subscribes to the whole state, so the notice comes and goes as soon as the mode changes,
  // without a new page.
  const state = useStore(interfaceModeStore);
  // One hidden entry is enough for the notice. A page without commands shows none, because every
  // is true for an empty list.
  if (entries.every((entry) => isCatalogEntryVisible(state, entry))) return null;
  return (
    <InlineNotice className="sticky -bottom-4 shadow-menu">
      You see Essentials, whose menus leave out some of what this page names.
      <NoticeButton onClick={state.showEverything}>Show everything</NoticeButton>
    </InlineNotice>
  );
}

/**
 * The id built from the slug of the heading is what a deep link aims at, so a changed heading
 * changes the link's target. Headings also serve as React keys and must differ within a page; the
 * same holds for the steps, and for the tips, of one section. Line breaks in content are kept by
 * whitespace-pre-line.
 */
function Section({ section: { heading, content, steps, tips } }: { section: DocsSection }) {
  return (
    <section
      id={`doc-section-${slugify(heading)}`}
      className="scroll-mt-6 rounded-md data-[deep-link-target]:outline-2 data-[deep-link-target]:outline-accent data-[deep-link-target]:outline-offset-8"
    >
      <h2 className="font-semibold text-lg">{heading}</h2>
      <p className="mt-1.5 select-text whitespace-pre-line leading-6">{content}</p>
      {steps && (
        <ol className="mt-3 grid gap-2">
          {steps.map((step, index) => (
            <li key={step} className="flex gap-2.5 leading-6">
              <span className="mt-0.5 grid size-5 shrink-0 place-items-center rounded-full bg-selected font-medium text-xs tabular-nums">
                {index + 1}
              </span>
              <span className="select-text">{step}</span>
            </li>
          ))}
        </ol>
      )}
      {tips && (
        <aside className="mt-4 rounded-md border border-line bg-canvas px-4 py-3">
          <h3 className="font-medium">Tips</h3>
          <ul className="mt-1 grid gap-1">
            {tips.map((tip) => (
              <li key={tip} className="flex gap-2 leading-6">
                <span aria-hidden>•</span>
                <span className="select-text">{tip}</span>
              </li>
            ))}
          </ul>
        </aside>
      )}
    </section>
  );
}

/**
 * The common frame for what follows the sections. It sizes and colours the icon through its
 * heading, so callers pass a bare one.
 */
function Block({ icon, title, children }: { icon: ReactNode; title: string; children: ReactNode }) {
  return (
    <section className="border-line border-t pt-5">
      <h2 className="mb-2 flex items-center gap-2 font-semibold [&_svg]:size-4 [&_svg]:text-muted">
        {icon}
        {title}
      </h2>
      {children}
    </section>
  );
}
