import { ObstacleButton } from './ObstacleButton.tsx';

interface Props<Mode extends string> {
  /** Names the group for those who do not see it. */
  label: string;
  /** What their buttons say, in this order. */
  modes: Record<Mode, string>;
  /** Why some of them cannot be chosen now. */
  obstacles?: Partial<Record<Mode, string>>;
  mode: Mode;
  onChange: (mode: Mode) => void;
}

/** Chooses one of the ways to see or edit the same thing. */
export function ModeSwitch<Mode extends string>({
  label,
  modes,
  obstacles = {},
  mode,
  onChange,
}: Props<Mode>) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms
    <div role="group" aria-label={label} className="flex w-fit gap-px rounded-md border border-line p-px">
      {(Object.keys(modes) as Mode[]).map((each) => (
        <ObstacleButton
          key={each}
          size="sm"
          variant="ghost"
          aria-pressed={each === mode}
          className="text-muted hover:not-disabled:bg-transparent hover:text-ink aria-pressed:bg-selected! aria-pressed:text-ink"
          obstacle={obstacles[each]}
          onClick={() => onChange(each)}
        >
          {modes[each]}
        </ObstacleButton>
      ))}
    </div>
  );
}
