/*
 * Shows a function's log with controls for the time window, a filter pattern and live following.
 * The choice belongs to the parent: the controls report a changed copy through onChoose, and
 * useFunctionLog reads by the choice that comes back as a prop. Only the filter text being typed
 * is kept here, until it is applied.
 */
import { type KeyboardEvent, useState } from 'react';
import { ReadFailure, RereadFailure } from '../../bucket-settings/index.ts';
import { Button, InlineNotice, ModeSwitch, SearchField } from '../../ui/index.ts';
import { LogEvents } from './LogEvents.tsx';
import { type LogChoice, useFunctionLog } from './useFunctionLog.ts';

/** By their minutes. */
const logWindows = { 15: '15 min', 60: '1 hour', 1440: '24 hours' };

interface Props {
  functionArn: string;
  choice: LogChoice;
  onChoose: (choice: LogChoice) => void;
}

/** The newest events of a function's log. */
export function FunctionLog({ functionArn, choice, onChoose }: Props) {
  // The minutes must be one of the keys of logWindows, as the cast below does not check it. The
  // switch works with strings, so 60 goes in as "60" and is turned back into a number.
  const { minutes, filterPattern, isLive } = choice;
  // A draft, so that typing does not start a read for each key. It is seeded once and does not
  // follow later changes of the choice.
  const [filter, setFilter] = useState(filterPattern);
  // A failure in following shows a warning above the events, while a failed first load replaces
  // them.
  const { reading, following, log } = useFunctionLog(functionArn, choice);
  const applyFilter = (pattern: string) => {
    // Applying the same pattern again would leave the choice as it is, so the log is reread
    // explicitly.
    if (pattern === filterPattern) void reading.refetch();
    else onChoose({ ...choice, filterPattern: pattern });
  };
  // Trimming affects only the applied pattern; the field keeps its text.
  const onKeyDown = ({ key }: KeyboardEvent) => key === 'Enter' && applyFilter(filter.trim());
  return (
    <div className="grid gap-3">
      <div className="flex flex-wrap items-center gap-2">
        <ModeSwitch
          label="How far back"
          modes={logWindows}
          mode={String(minutes) as `${keyof typeof logWindows}`}
          onChange={(next) => onChoose({ ...choice, minutes: Number(next) })}
        />
        <SearchField
          label="Log filter pattern"
          placeholder={'Filter, e.g. ERROR or "Task timed out"'}
          className="min-w-48 flex-1"
          value={filter}
          onChange={({ target }) => setFilter(target.value)}
          onKeyDown={onKeyDown}
          onClear={() => {
            setFilter('');
            // The empty pattern is passed directly, because filter still holds the old text until
            // the next render.
            applyFilter('');
          }}
        />
        <Button
          variant="outline"
          loading={reading.isFetching}
          loadingText="Loading…"
          onClick={() => reading.refetch()}
        >
          Refresh
        </Button>
        <Button
          variant="outline"
          aria-pressed={isLive}
          className="aria-pressed:border-accent aria-pressed:text-accent"
          onClick={() => onChoose({ ...choice, isLive: !isLive })}
        >
          {isLive ? '● Live' : 'Live tail'}
        </Button>
      </div>
      {reading.isLoadingError ? (
        <ReadFailure what="the log" permission="logs:FilterLogEvents" reading={reading} />
      ) : (
        <>
          {!reading.isPending && <RereadFailure what="log" reading={reading} />}
          {following.error && (
            <InlineNotice
              variant="warning"
              title="New events could not be read. The next try follows by itself."
            >
              {following.error.message}
            </InlineNotice>
          )}
          <LogEvents log={log} isLive={isLive} />
        </>
      )}
    </div>
  );
}
