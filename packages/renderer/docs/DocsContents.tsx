/*
 * Shows the start page of the documentation as a grid of parts, each with buttons for its pages.
 * It holds no state: a click hands the id of the page to the caller, which decides what to show
 * next.
 */
import { BookOpen } from 'lucide-react';
import type { DocsPart } from './docsPage.ts';

interface Props {
  /**
   * Drawn in the order given, with index as the React key, so no two parts may share an index.
   */
  parts: readonly DocsPart[];
  onSelectPage: (id: string) => void;
}

/** Everything that there is to read. */
export function DocsContents({ parts, onSelectPage }: Props) {
  // Long page titles are cut to one line, so each button repeats its title as a tooltip.
  return (
    <div className="mx-auto max-w-3xl">
      <h1 className="flex items-center gap-2 font-semibold text-xl">
        <BookOpen aria-hidden className="size-5 text-accent" />
        Corvane Documentation
      </h1>
      <p className="mt-1 text-muted">
        Everything you need to know about Corvane — from getting started to advanced features.
      </p>
      <div className="mt-6 grid grid-cols-1 gap-4 sm:grid-cols-2">
        {parts.map(({ title, index, pages }) => (
          <section key={index} className="rounded-lg border border-line p-4">
            <h2 className="mb-1.5 font-semibold">{title}</h2>
            <ul>
              {pages.map(({ id, title: page }) => (
                <li key={id}>
                  <button
                    type="button"
                    title={page}
                    className="block w-full truncate rounded-sm py-0.5 text-left text-muted hover:text-ink hover:underline"
                    onClick={() => onSelectPage(id)}
                  >
                    {page}
                  </button>
                </li>
              ))}
            </ul>
          </section>
        ))}
      </div>
    </div>
  );
}
