/*
 * Draws two bars that go with the object list: one for acting on checked objects, one for stepping
 * through pages. Neither keeps state: counts, texts, buttons and disabled flags come in as props,
 * and page clicks go out through the callbacks. Both put their text in a polite live region, so a
 * screen reader announces a new count or summary without being interrupted.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { pluralizeCount } from '../../text/formatNumbers.ts';
import { Button } from '../../ui/index.ts';

interface SelectionProps {
  /** Of the checked objects. */
  count: number;
  /** Buttons. */
  actions: ReactNode;
  /**
   * Follows the count after a space, as in "3 items selected of 250 loaded". A narrow container
   * hides it, so nothing essential belongs here.
   */
  detail?: string | undefined;
}

/** What can be done with the checked objects. Stays in sight at the list's bottom. */
export function ObjectSelectionBar({ count, actions, detail }: SelectionProps) {
  return (
    <section
      aria-label="Selected object actions"
      className="sticky bottom-3 z-20 m-3 flex flex-wrap items-center gap-x-2 gap-y-1.5 rounded-lg border border-line bg-floating py-1.5 pr-1.5 pl-3 shadow-menu"
    >
      <p aria-live="polite" className="tabular-nums">
        <span className="font-medium">{`${pluralizeCount(count, 'item')} selected`}</span>
        {detail && <span className="@max-md:hidden text-muted"> {detail}</span>}
      </p>
      <div className="ml-auto flex flex-wrap gap-1.5">{actions}</div>
    </section>
  );
}

interface PaginationProps {
  summary: string;
  onPrevious: () => void;
  onNext: () => void;
  previousDisabled: boolean;
  nextDisabled: boolean;
}

/** Leads from page to page of a list that is not shown as one. */
export function ObjectPagination({
  summary,
  onPrevious,
  onNext,
  previousDisabled,
  nextDisabled,
}: PaginationProps) {
  return (
    <nav aria-label="Object pages" className="flex grow items-center gap-2 py-2 pl-3 text-xs">
      <p aria-live="polite" className="mr-auto text-muted tabular-nums">
        {summary}
      </p>
      <Button variant="outline" size="sm" disabled={previousDisabled} onClick={onPrevious}>
        <ChevronLeft />
        Previous
      </Button>
      <Button variant="outline" size="sm" disabled={nextDisabled} onClick={onNext}>
        Next
        <ChevronRight />
      </Button>
    </nav>
  );
}
