import { ToggleGroup } from 'radix-ui';
import { mergeClassNames } from '../../ui/index.ts';

interface ChoiceListProps {
  title: string;
  /** The list's accessible name. */
  name: string;
  /** Stands in for an empty list. */
  missing: string;
  items: { value: string; label: string; detail?: string }[];
  value: string | undefined;
  disabled: boolean;
  /** Called for the chosen item too when it is chosen again. */
  onChoose: (value: string) => void;
}

/** A list of which one item is chosen, by a click or with the arrow keys and Enter. It takes the focus when it appears. */
export function ChoiceList({ title, name, missing, items, value = '', disabled, onChoose }: ChoiceListProps) {
  return (
    <div className="grid gap-1.5">
      <h3 className="font-medium">{title}</h3>
      {items.length === 0 && <p className="text-muted">{missing}</p>}
      {items.length > 0 && (
        <ToggleGroup.Root
          type="single"
          orientation="vertical"
          aria-label={name}
          value={value}
          disabled={disabled}
          onValueChange={(chosen) => onChoose(chosen || value)}
          className="max-h-48 overflow-y-auto rounded-md border border-line-strong p-1"
        >
          {items.map((item, index) => (
            <ToggleGroup.Item
              key={item.value}
              value={item.value}
              autoFocus={index === 0}
              className={mergeClassNames(
                'block w-full rounded-sm px-2 py-1.5 text-left outline-offset-0 hover:bg-hover',
                'data-[state=on]:bg-selected data-[state=on]:font-medium',
              )}
            >
              <span className="block truncate">{item.label}</span>
              {item.detail && (
                <span className="block font-normal text-muted text-xs tabular-nums">{item.detail}</span>
              )}
            </ToggleGroup.Item>
          ))}
        </ToggleGroup.Root>
      )}
    </div>
  );
}
