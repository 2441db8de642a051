import { RefreshCw } from 'lucide-react';
import { useEffect, useState } from 'react';
import { text } from './text.ts';

interface Props {
  busy: boolean;
  onClick: () => void;
  /** Makes it a full button with this label; without one it is only the arrow. */
  label?: string;
}

const bare =
  'ml-auto grid size-8 place-items-center text-muted hover:bg-hover hover:text-ink aria-busy:text-accent';
const full =
  'mt-5 inline-flex h-8 items-center gap-2 bg-accent pr-3.5 pl-3 font-medium text-on-accent hover:bg-accent-hover';

/** Reads the buckets again. Its arrow makes one whole turn for each request, and more while the request lasts. */
export function RefreshButton({ busy, onClick, label }: Props) {
  const [turns, setTurns] = useState(0);
  useEffect(() => {
    if (busy) setTurns((before) => before + 1);
  }, [busy]);
  return (
    <button
      type="button"
      aria-label={label ?? text.refresh}
      title={label ? undefined : text.refresh}
      aria-busy={busy}
      onClick={onClick}
      className={`rounded-md transition-colors ${label ? full : bare}`}
    >
      <RefreshCw
        aria-hidden
        className="size-4 transition-[rotate] duration-700 ease-linear"
        style={{ rotate: `${turns * 360}deg` }}
        onTransitionEnd={() => busy && setTurns((before) => before + 1)}
      />
      {label}
    </button>
  );
}
