/*
 * Draws the documentation's parts as folding groups and keeps the active page within reach. The
 * active part is derived from activePageId; one effect unfolds it, and a second scrolls to the
 * page's button once that part is open. Selection belongs to the caller, while this component
 * alone remembers which parts are open.
 */
import { ChevronRight, FileText } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { mergeClassNames } from '../ui/index.ts';
import type { DocsPart } from './docsPage.ts';

interface Props {
  parts: readonly DocsPart[];
  activePageId: string | undefined;
  onSelectPage: (id: string) => void;
}

/** The pages by their parts, which fold. */
export function DocsNav({ parts, activePageId, onSelectPage }: Props) {
  // This is the part's own index field, not its position in the array. It is undefined when no
  // page is active or no part contains the id.
  const activePart = parts.find(({ pages }) => pages.some(({ id }) => id === activePageId))?.index;
  // Without an active page, the part with index 0 begins open.
  const [open, setOpen] = useState<readonly number[]>([activePart ?? 0]);
  useEffect(() => {
    // Only adds, so parts that the user opened stay open: [0] with active part 2 becomes [0, 2].
    // The Set prevents a second entry when the part is open already. As the effect depends on
    // activePart alone, the user can still fold the active part.
    if (activePart !== undefined) setOpen((known) => [...new Set([...known, activePart])]);
  }, [activePart]);
  const current = useRef<HTMLButtonElement>(null);
  // Buttons in a folded part are hidden and cannot be scrolled to. When a page in a folded part
  // becomes active, this turns true one render later and so starts the scroll.
  const isCurrentShown = activePart !== undefined && open.includes(activePart);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another page is another button, also in the same part.
  useEffect(() => {
    // With "nearest", a button that is already in view does not move the list.
    if (isCurrentShown) current.current?.scrollIntoView({ block: 'nearest' });
  }, [activePageId, isCurrentShown]);
  const toggle = (index: number) =>
    setOpen(open.includes(index) ? open.filter((each) => each !== index) : [...open, index]);
  const row = 'flex w-full items-center gap-1.5 rounded-md px-1.5 text-left hover:bg-hover';
  return (
    <nav className="mt-4 grid gap-0.5">
      {parts.map(({ title, index, pages }) => {
        const isOpen = open.includes(index);
        return (
          <div key={index} className="min-w-0">
            <button
              type="button"
              aria-expanded={isOpen}
              aria-controls={`docs-part-${index}`}
              className={mergeClassNames(row, 'py-1.5 font-medium', index === activePart && 'text-accent')}
              onClick={() => toggle(index)}
            >
              <ChevronRight
                aria-hidden
                className={mergeClassNames(
                  'size-4 shrink-0 text-muted transition-transform',
                  isOpen && 'rotate-90',
                )}
              />
              {title}
            </button>
            <ul
              id={`docs-part-${index}`}
              hidden={!isOpen}
              className="my-0.5 ml-3.5 border-line border-l pl-1.5"
            >
              {pages.map((page) => (
                <li key={page.id}>
                  <button
                    ref={page.id === activePageId ? current : undefined}
                    type="button"
                    title={page.title}
                    aria-current={page.id === activePageId ? 'page' : undefined}
                    className={mergeClassNames(row, 'h-compact aria-[current]:bg-selected')}
                    onClick={() => onSelectPage(page.id)}
                  >
                    <FileText aria-hidden className="size-3.5 shrink-0 text-muted" />
                    <span className="truncate">{page.title}</span>
                  </button>
                </li>
              ))}
            </ul>
          </div>
        );
      })}
    </nav>
  );
}
