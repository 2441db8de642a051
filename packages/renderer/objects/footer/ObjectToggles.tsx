/*
 * Draws two button groups that choose how the objects are shown: table or thumbnails, and growing
 * list or pages. Both exported toggles hand their own choices and group label to one generic
 * `Toggle`, which holds no state. The current value comes in as `mode` and a click goes out
 * through `onChange`, so the pressed look changes only once the parent passes the new value back.
 */
import { Infinity as InfinityIcon, LayoutGrid, List, type LucideIcon, StickyNote } from 'lucide-react';
import { Tooltip, TooltipContent, TooltipTrigger } from '../../ui/index.ts';
import type { ListMode, ViewMode } from '../../window/index.ts';

interface Choice<Value> {
  value: Value;
  label: string;
  hint: string;
  icon: LucideIcon;
}

interface ToggleProps<Value> {
  mode: Value;
  onChange: (mode: Value) => void;
}

const views: Choice<ViewMode>[] = [
  { value: 'list', label: 'List', hint: 'Table with name, size and last modified', icon: List },
  {
    value: 'gallery',
    label: 'Gallery',
    hint: 'Thumbnail cards; images load as they scroll into view',
    icon: LayoutGrid,
  },
];
const listModes: Choice<ListMode>[] = [
  {
    value: 'continuous',
    label: 'Continuous',
    hint: 'Load the next page as you scroll',
    icon: InfinityIcon,
  },
  {
    value: 'paged',
    label: 'Pages',
    hint: '100 objects per page with Previous and Next',
    icon: StickyNote,
  },
];

/** Switches between the table and the thumbnails. */
export function ObjectViewModeToggle(props: ToggleProps<ViewMode>) {
  return <Toggle label="Object view" choices={views} {...props} />;
}

/** Switches between one growing list and pages. */
export function ObjectListModeToggle(props: ToggleProps<ListMode>) {
  return <Toggle label="Object list mode" choices={listModes} {...props} />;
}

/**
 * The values of one list must differ, as each is also its button's React key. A click on the
 * pressed button calls `onChange` with the same value again. Inside the loop `label` is the
 * choice's and hides the group's. A narrow container hides the label from sight only, so it still
 * names the button for a screen reader.
 */
function Toggle<Value extends string>({
  label,
  choices,
  mode,
  onChange,
}: ToggleProps<Value> & { label: string; choices: Choice<Value>[] }) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms
    <div role="group" aria-label={label} className="flex gap-px rounded-md border border-line p-px text-xs">
      {choices.map(({ value, label, hint, icon: Icon }) => (
        <Tooltip key={value}>
          <TooltipTrigger
            aria-pressed={value === mode}
            onClick={() => onChange(value)}
            className="flex h-6 items-center gap-1.5 rounded-sm px-2 text-muted @max-xl:px-1.5 hover:text-ink aria-pressed:bg-selected aria-pressed:text-ink"
          >
            <Icon aria-hidden className="size-3.5" />
            <span className="@max-xl:sr-only">{label}</span>
          </TooltipTrigger>
          <TooltipContent>{hint}</TooltipContent>
        </Tooltip>
      ))}
    </div>
  );
}
