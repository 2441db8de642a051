/*
 * Lists the matching features as buttons at the top of the panel, in the order given. Rows count
 * from 0 here and the object rows continue after them, so one `highlight` serves both lists.
 */
import type { CatalogEntry } from '../../window/index.ts';
import { panelRow } from './FoundRow.tsx';

interface Props {
  features: readonly CatalogEntry[];
  /** The row that Enter runs. */
  highlight: number;
  /**
   * Gives the element id that the search field names in `aria-activedescendant`, so both must use
   * the same function.
   */
  rowId: (row: number) => string;
  onOpen: (entry: CatalogEntry) => void;
}

/** The program's own features that the query names, above the objects. */
export function MatchingFeatures({ features, highlight, rowId, onOpen }: Props) {
  return (
    <section aria-label="Matching features">
      <h3 className="px-2 pt-1 pb-0.5 font-medium text-muted text-xs">Features</h3>
      {features.map((entry, row) => (
        <button
          key={entry.id}
          type="button"
          id={rowId(row)}
          data-command-id={entry.id}
          aria-current={row === highlight || undefined}
          onClick={() => onOpen(entry)}
          className={panelRow}
        >
          <span className="truncate">{entry.title}</span>
          <span className="ml-auto shrink-0 text-muted text-xs">{entry.path.join(' › ')}</span>
        </button>
      ))}
    </section>
  );
}
