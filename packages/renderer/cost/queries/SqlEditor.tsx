import { Suspense } from 'react';
import { LazyCodeEditor, mergeClassNames, runOnCommandEnter, Skeleton } from '../../ui/index.ts';

interface Props {
  /** Its accessible name. */
  label: string;
  placeholder: string;
  query: string;
  onChange: (query: string) => void;
  /** Also runs it by Ctrl or Cmd and Enter. */
  onRun: () => void;
  /** Gives the height. */
  className: string;
}

/** Where a query is written. */
export function SqlEditor({ label, placeholder, query, onChange, onRun, className }: Props) {
  return (
    <div onKeyDownCapture={runOnCommandEnter(onRun)} className={mergeClassNames('shrink-0', className)}>
      <Suspense fallback={<Skeleton className="h-full" />}>
        <LazyCodeEditor
          aria-label={label}
          placeholder={placeholder}
          language="sql"
          isForCode
          autoFocus
          value={query}
          onChange={onChange}
          className="h-full overflow-hidden rounded-md border border-line-strong"
        />
      </Suspense>
    </div>
  );
}
