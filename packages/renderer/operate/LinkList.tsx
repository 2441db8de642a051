import { ChevronRight, type LucideIcon } from 'lucide-react';

interface LinkItem {
  icon: LucideIcon;
  title: string;
  description: string;
  /** Why it cannot be opened now. */
  obstacle?: string | undefined;
  onOpen: () => void;
}

/** Ways to other places of the window, each with what is found there. */
export function LinkList({ label, links }: { label: string; links: readonly LinkItem[] }) {
  return (
    <ul aria-label={label} className="divide-y divide-line rounded-md border border-line">
      {links.map(({ icon: Icon, title, description, obstacle, onOpen }) => (
        <li key={title}>
          <button
            type="button"
            disabled={obstacle !== undefined}
            className="flex w-full items-center gap-3 px-3 py-2.5 text-left hover:not-disabled:bg-hover disabled:text-muted"
            onClick={onOpen}
          >
            <Icon aria-hidden className="size-4 shrink-0 text-muted" />
            <span className="min-w-0 flex-1">
              <span className="block font-medium">{title}</span>
              <span className="block text-muted">{description}</span>
            </span>
            {obstacle ? (
              <span className="shrink-0 text-muted text-xs">{obstacle}</span>
            ) : (
              <ChevronRight aria-hidden className="size-4 shrink-0 text-muted" />
            )}
          </button>
        </li>
      ))}
    </ul>
  );
}
