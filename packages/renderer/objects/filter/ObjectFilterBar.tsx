/*
 * Renders the row above an object list: the filter field, a badge with its outcome, and the
 * buttons for upload, refresh and help. The filter text is owned by the parent, so each edit goes
 * out through `onChange` and comes back as `value`, while the counts and the error arrive as
 * finished props. Typing, clearing and choosing an example from the help all take that same path.
 * Refreshing runs through `useRefreshStatus`, which wraps the parent's handler and supplies the
 * short text shown beside the buttons.
 */
import { ListFilter, RefreshCw, Upload, X } from 'lucide-react';
import { useId, useRef } from 'react';
import { formatCount } from '../../text/formatNumbers.ts';
import {
  Badge,
  IconButton,
  mergeClassNames,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
} from '../../ui/index.ts';
import { FilterHelp } from './FilterHelp.tsx';
import { useRefreshStatus } from './useRefreshStatus.ts';

export interface ObjectFilterBarProps {
  value: string;
  /**
   * Receives the whole new text, not a change to it; the field shows the edit only once `value`
   * comes back with it.
   */
  onChange: (text: string) => void;
  /** The loaded items. */
  totalCount: number;
  /** How many objects pass the filter. */
  matchedCount: number;
  /** What is wrong with the text. */
  error: string | undefined;
  /**
   * Without it there is no refresh button. A returned promise is awaited before the outcome is
   * shown, and a rejected one reads "Refresh failed".
   */
  onRefresh?: (() => void | Promise<void>) | undefined;
  /**
   * Set by the parent while a listing runs; the button then spins and ignores clicks.
   */
  isRefreshing?: boolean | undefined;
  /** The last listing request failed. */
  refreshFailed?: boolean | undefined;
  onUpload?: (() => void) | undefined;
  uploadDisabled?: boolean | undefined;
}

/** The row with which the user narrows down and refreshes what is listed. */
export function ObjectFilterBar({
  value,
  onChange,
  totalCount,
  matchedCount,
  error,
  onRefresh,
  isRefreshing = false,
  refreshFailed = false,
  onUpload,
  uploadDisabled = false,
}: ObjectFilterBarProps) {
  // Joins the field to its badge through `aria-describedby`. The error badge and the count badge
  // can share the id because only one of them is rendered at a time.
  const outcomeId = useId();
  const field = useRef<HTMLInputElement>(null);
  // Called even without `onRefresh`, since hooks must run in the same order on each render.
  // `refreshFailed` goes along because the handler's promise may resolve although the listing
  // failed.
  const [refreshStatus, refresh] = useRefreshStatus(onRefresh, refreshFailed);
  // Spaces alone count as no filter, just as the parser treats them: no badge, no clear button and
  // no description for the field.
  const isActive = value.trim() !== '';
  // Blank text is never marked wrong, so the alert badge appears only when `aria-describedby` also
  // points to it.
  const isWrong = isActive && error !== undefined;

  // Used by the clear button and by the help. The clear button disappears once the text is empty,
  // so without moving the focus to the field a keyboard user would lose their place.
  const replace = (text: string) => {
    onChange(text);
    field.current?.focus();
  };

  // The status span stays mounted while its text is empty, because screen readers announce changes
  // inside a live region that already exists. The refresh handler tests `isRefreshing` itself, as
  // `aria-disabled` alone does not stop a click.
  return (
    <section
      aria-label="Filter bucket objects"
      className="flex h-10 shrink-0 items-center gap-1 border-line border-b px-3"
    >
      <div
        className={mergeClassNames(
          // Icon and text stand under those of the path.
          'flex h-compact min-w-0 flex-1 items-center gap-4 rounded-md border border-transparent pr-2 pl-1.25 transition-colors',
          'focus-within:border-accent hover:not-focus-within:border-line-strong',
          isWrong && 'border-danger-line focus-within:border-danger hover:not-focus-within:border-danger',
        )}
      >
        <ListFilter
          aria-hidden
          className={mergeClassNames('size-4 shrink-0', isActive ? 'text-accent' : 'text-muted')}
        />
        <input
          ref={field}
          type="search"
          aria-label="Filter objects"
          aria-invalid={isWrong}
          aria-describedby={isActive ? outcomeId : undefined}
          placeholder="Filter objects — try  size > 100MB AND modified < 30d,  *.log  or  type = folder"
          spellCheck={false}
          autoComplete="off"
          autoCorrect="off"
          autoCapitalize="off"
          value={value}
          onChange={(event) => onChange(event.target.value)}
          className={mergeClassNames(
            'h-full min-w-0 flex-1 text-ellipsis bg-transparent outline-none [&::-webkit-search-cancel-button]:hidden',
            isActive && 'font-mono text-code',
          )}
        />
        {isWrong ? (
          <Tooltip>
            <TooltipTrigger asChild>
              <Badge id={outcomeId} role="alert" variant="destructive">
                Invalid<span className="sr-only">: {error}</span>
              </Badge>
            </TooltipTrigger>
            <TooltipContent>{error}</TooltipContent>
          </Tooltip>
        ) : (
          isActive && (
            <Badge id={outcomeId} role="status" variant="secondary" className="tabular-nums @max-xs:sr-only">
              {`${formatCount(matchedCount)} / ${formatCount(totalCount)}`}
            </Badge>
          )
        )}
        {isActive && (
          <IconButton
            label="Clear object filter"
            className="-mr-1.5 size-6 text-muted"
            onClick={() => replace('')}
          >
            <X aria-hidden />
          </IconButton>
        )}
      </div>
      {/* biome-ignore lint/a11y/useSemanticElements: no fields of a form */}
      <div role="group" aria-label="Object filter actions" className="flex shrink-0 items-center text-muted">
        <span role="status" className="px-1 text-xs">
          {refreshStatus}
        </span>
        {onUpload && (
          <IconButton label="Upload files" compact aria-disabled={uploadDisabled} onClick={onUpload}>
            <Upload aria-hidden />
          </IconButton>
        )}
        {onRefresh && (
          <IconButton
            label={isRefreshing ? 'Refreshing objects' : 'Refresh objects'}
            title="Refresh objects"
            compact
            className="aria-busy:aria-disabled:opacity-100"
            aria-busy={isRefreshing}
            // `disabled` would take the focus away from the button.
            aria-disabled={isRefreshing}
            onClick={() => isRefreshing || refresh()}
          >
            <RefreshCw
              aria-hidden
              className={isRefreshing ? 'animate-spin [animation-duration:900ms]' : undefined}
            />
          </IconButton>
        )}
        <FilterHelp onChoose={replace} />
      </div>
    </section>
  );
}
