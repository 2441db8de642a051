/*
 * Shows the provider presets as toggle buttons under a heading for each group, with at most one
 * pressed. It holds no choice itself: chosenId comes from the parent, and a click hands back the
 * preset, or undefined to clear it. The toolbar supplies the arrow keys, which stop at both ends
 * of the list.
 */
import { Toolbar } from 'radix-ui';
import { type ReactNode, useId } from 'react';
import { mergeClassNames } from '../../ui/index.ts';
import {
  type CompatibleProviderPreset,
  compatibleProviderPresets,
  providerGroupTabs,
} from './providerPresets.ts';

interface ProviderListProps {
  chosenId: string | undefined;
  /** The chosen one again means none. */
  onChoose: (preset: CompatibleProviderPreset | undefined) => void;
  className?: string;
}

/** The providers to choose from. The arrow keys move through them. */
export function ProviderList({ chosenId, onChoose, className }: ProviderListProps) {
  return (
    <Toolbar.Root
      aria-label="Providers"
      orientation="vertical"
      loop={false}
      className={mergeClassNames('flex flex-col gap-4', className)}
    >
      {providerGroupTabs.map(({ group, title }) => (
        <ProviderGroup key={group} title={title}>
          {compatibleProviderPresets
            .filter((preset) => preset.group === group)
            .map((preset) => {
              // With chosenId undefined no preset matches and no button is pressed. A click made
              // with the keyboard has a detail of 0, so it passes the check for double clicks
              // below.
              const isChosen = preset.id === chosenId;
              return (
                <Toolbar.Button
                  key={preset.id}
                  ref={isChosen ? showFromTheStart : undefined}
                  aria-pressed={isChosen}
                  className="h-compact shrink-0 truncate rounded-md px-2 text-left -outline-offset-2 hover:bg-hover aria-pressed:bg-selected aria-pressed:font-medium"
                  // The second click of a double click does not take the choice back.
                  onClick={({ detail }) => detail < 2 && onChoose(isChosen ? undefined : preset)}
                >
                  {preset.label}
                </Toolbar.Button>
              );
            })}
        </ProviderGroup>
      ))}
    </Toolbar.Root>
  );
}

/** The provider chosen last time may be further down the list. */
function showFromTheStart(button: HTMLButtonElement | null): void {
  // Defined outside the component so that React sees the same ref on each render and calls it only
  // when a button becomes the chosen one or stops being it, then with null. 'nearest' scrolls
  // nothing if the button is in view.
  button?.scrollIntoView({ block: 'nearest' });
}

function ProviderGroup({ title, children }: { title: string; children: ReactNode }) {
  // A generated id keeps the two groups' headings apart.
  const heading = useId();
  return (
    <fieldset aria-labelledby={heading} className="flex flex-col">
      <h3 id={heading} className="px-2 pb-1 font-medium text-muted text-xs">
        {title}
      </h3>
      {children}
    </fieldset>
  );
}
