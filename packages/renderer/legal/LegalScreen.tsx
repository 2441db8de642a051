/*
 * Shows one legal text beside a list of all, with a select as a second way to choose. List,
 * select, links inside a text and requests from outside all end in the same `id` state, from which
 * the text to draw is looked up. `MarkdownView` passes each pressed link back here, and the answer
 * decides whether the browser follows it.
 */
import { maker } from '@corvane/bridge/app/product.ts';
import { Scale } from 'lucide-react';
import { useEffect, useState } from 'react';
import { DocsLayout, DocsMain, DocsNarrowBar, DocsSidebar } from '../docs/index.ts';
import {
  mergeClassNames,
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from '../ui/index.ts';
import { openExternalLink } from '../window/index.ts';
import { legalDocuments } from './legalDocuments.ts';
import { MarkdownView } from './MarkdownView.tsx';

interface Props {
  /**
   * Without it the screen begins with the terms, and later requests change nothing.
   */
  initialDocId?: string | undefined;
  /** Another one with each request, also for the same text. */
  request?: number | undefined;
}

/** The legal texts of this version, one at a time. */
export function LegalScreen({ initialDocId, request }: Props) {
  // The initial value counts for the first drawing only; later wishes arrive through the effect
  // below.
  const [id, select] = useState(initialDocId ?? 'terms');
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same text can be asked for again.
  useEffect(() => {
    // Runs when the document or `request` changes. Someone who was asked to read the EULA and then
    // chose the privacy policy gets the EULA again with the next request, though `initialDocId` is
    // the same. An absent id leaves the reader's choice alone.
    if (initialDocId) select(initialDocId);
  }, [initialDocId, request]);
  // An unknown id falls back to the first text, which the tuple type guarantees to exist. What is
  // drawn below goes by `shown.id` and not by `id`, so list, select and text agree even then. As
  // the key of `DocsMain` it also builds that part anew for each text.
  const shown = legalDocuments.find((each) => each.id === id) ?? legalDocuments[0];
  return (
    <DocsLayout>
      <DocsSidebar aria-label="Legal document navigation">
        <h2 className="mb-3 flex items-center gap-2 font-semibold">
          <Scale aria-hidden className="size-4" />
          Legal
        </h2>
        <nav>
          <ul className="grid gap-1">
            {legalDocuments.map(({ id: each, title, description, icon: Icon }) => (
              <li key={each}>
                <button
                  type="button"
                  aria-current={each === shown.id ? 'page' : undefined}
                  className={mergeClassNames(
                    'flex w-full items-start gap-2 rounded-md px-2 py-1.5 text-left hover:bg-hover',
                    'aria-[current]:bg-selected',
                  )}
                  onClick={() => select(each)}
                >
                  <Icon aria-hidden className="mt-0.5 size-4 shrink-0 text-muted" />
                  <span className="min-w-0">
                    <span className="block truncate">{title}</span>
                    <span className="line-clamp-2 text-muted text-xs">{description}</span>
                  </span>
                </button>
              </li>
            ))}
          </ul>
        </nav>
        <p className="mt-4 text-muted text-xs">
          The latest published versions are always available at{' '}
          <button
            type="button"
            className="text-accent underline"
            onClick={() => openExternalLink(`${maker.site}/terms`)}
          >
            {new URL(maker.site).host}
          </button>
          .
        </p>
      </DocsSidebar>
      <DocsMain key={shown.id}>
        <DocsNarrowBar>
          <Select value={shown.id} onValueChange={select}>
            <SelectTrigger aria-label="Select legal document" className="w-full">
              <SelectValue />
            </SelectTrigger>
            <SelectContent>
              {legalDocuments.map(({ id: each, title }) => (
                <SelectItem key={each} value={each}>
                  {title}
                </SelectItem>
              ))}
            </SelectContent>
          </Select>
        </DocsNarrowBar>
        <MarkdownView
          markdown={shown.markdown}
          onOpenSibling={(fileName) => {
            // Compares the whole address, so a file name with an anchor after it does not match.
            const sibling = legalDocuments.find((each) => each.fileName === fileName);
            if (sibling) select(sibling.id);
            // True keeps the browser from following the link; false leaves the click to its usual
            // course.
            return sibling !== undefined;
          }}
        />
      </DocsMain>
    </DocsLayout>
  );
}
