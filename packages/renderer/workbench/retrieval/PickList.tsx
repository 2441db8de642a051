import type { LucideIcon } from 'lucide-react';
import { ItemName } from '../../ui/index.ts';

interface Props {
  /** The list's name, as in "Vector buckets". */
  label: string;
  icon: LucideIcon;
  items: readonly { id: string; name: string }[];
  chosen: string | undefined;
  onChoose: (id: string) => void;
}

/** A list of which one is looked into. */
export function PickList({ label, icon: Icon, items, chosen, onChoose }: Props) {
  return (
    <ul aria-label={label} className="max-h-64 overflow-y-auto rounded-lg border border-line bg-surface p-1">
      {items.map(({ id, name }) => (
        <li key={id}>
          <button
            type="button"
            aria-current={id === chosen || undefined}
            onClick={() => onChoose(id)}
            className="flex h-compact w-full items-center gap-2 rounded-md px-2 text-left hover:bg-hover aria-[current]:bg-selected"
          >
            <Icon aria-hidden className="size-4 shrink-0 text-muted" />
            <span className="min-w-0">
              <ItemName name={name} />
            </span>
          </button>
        </li>
      ))}
    </ul>
  );
}

/** The one that was chosen last if it is still there, or else the first. */
export function pickOf(ids: readonly string[] = [], chosen?: string): string | undefined {
  return ids.find((id) => id === chosen) ?? ids[0];
}
