import { Button } from '../../ui/index.ts';

interface Props<Mode extends string> {
  /** Names the group for those who do not see it. */
  label: string;
  /** What their buttons say, in this order. */
  modes: Record<Mode, string>;
  mode: Mode;
  onChange: (mode: Mode) => void;
}

/** Chooses one of the ways to see or edit the same thing. */
export function ModeSwitch<Mode extends string>({ label, modes, mode, onChange }: Props<Mode>) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is for forms
    <div role="group" aria-label={label} className="flex w-fit gap-px rounded-md border border-line p-px">
      {Object.entries<string>(modes).map(([each, name]) => (
        <Button
          key={each}
          size="sm"
          variant={each === mode ? 'secondary' : 'ghost'}
          aria-pressed={each === mode}
          onClick={() => onChange(each as Mode)}
        >
          {name}
        </Button>
      ))}
    </div>
  );
}
