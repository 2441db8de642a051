/*
 * Joins a text field to a popover list while the focus stays in the field. What is offered is not
 * stored but worked out on each render from the value, the suggestions and whether the list is
 * asked for; the list is open exactly when that leaves something. Typing and choosing both go
 * through `change`, which reports the text to the caller, who has to hand it back as `value`. Keys
 * the list has no use for go on to the caller's own handler.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { Popover as Primitive } from 'radix-ui';
import { type ComponentProps, type KeyboardEvent, useId, useState } from 'react';
import { floatingRow } from './floating.ts';
import { Input } from './Input.tsx';
import { mergeClassNames } from './mergeClassNames.ts';
import { PopoverContent } from './Popover.tsx';

interface Props extends Omit<ComponentProps<'input'>, 'onChange'> {
  value: string;
  /**
   * Called for typed text and for a chosen suggestion alike.
   */
  onValueChange: (value: string) => void;
  /** In the order in which they show; without any list it is a plain field. */
  suggestions?: readonly string[] | undefined;
}

/** More than anybody looks through: who types gets the fitting ones of all. */
const mostShown = 100;

/** A field that takes any text, and offers what contains the one that is typed. */
export function SuggestingInput({ value, onValueChange, suggestions, onKeyDown, ...rest }: Props) {
  const id = useId();
  const [isAsked, setIsAsked] = useState(false);
  // Kept as text rather than as an index; a text that is no longer offered simply counts as no
  // highlight. As the rows are also keyed by their text, the suggestions have to be distinct.
  const [highlighted, setHighlighted] = useState<string>();
  const offered = isAsked && suggestions && !rest.readOnly ? matching(suggestions, value) : [];
  const place = highlighted === undefined ? -1 : offered.indexOf(highlighted);
  const isOpen = offered.length > 0;

  // Typing asks for the list, choosing closes it; either way the highlight is dropped, so that
  // Enter does not take a row picked for an earlier text.
  const change = (next: string, isTyped: boolean) => {
    setIsAsked(isTyped);
    setHighlighted(undefined);
    onValueChange(next);
  };
  const press = (event: KeyboardEvent<HTMLInputElement>) => {
    const chosen = offered[place];
    // While an input method composes a character, Enter and the arrows belong to it.
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Enter' && chosen !== undefined) change(chosen, false);
    else if (event.key === 'ArrowDown' && !isOpen) setIsAsked(true);
    else if (event.key === 'ArrowDown') setHighlighted(offered[place + 1] ?? chosen);
    else if (event.key === 'ArrowUp' && isOpen) setHighlighted(offered[place - 1]);
    else return onKeyDown?.(event);
    // Keeps Enter from submitting a form around the field, and the arrows from moving the caret.
    event.preventDefault();
  };
  return (
    <Primitive.Root open={isOpen} onOpenChange={setIsAsked}>
      <Primitive.Anchor asChild>
        <Input
          value={value}
          onChange={(event) => change(event.target.value, true)}
          onKeyDown={press}
          onClick={() => setIsAsked(true)}
          onBlur={() => setIsAsked(false)}
          {...(suggestions && {
            role: 'combobox',
            'aria-autocomplete': 'list',
            'aria-expanded': isOpen,
            'aria-controls': `${id}-list`,
            'aria-activedescendant': place < 0 ? undefined : `${id}-${place}`,
          })}
          {...rest}
        />
      </Primitive.Anchor>
      <PopoverContent
        id={`${id}-list`}
        role="listbox"
        aria-label="Suggestions"
        align="start"
        className="max-h-56 w-(--radix-popover-trigger-width) min-w-40 p-1 data-[state=closed]:animate-none"
        // The field keeps the focus, and says when the list goes.
        onOpenAutoFocus={(event) => event.preventDefault()}
        onInteractOutside={(event) => event.preventDefault()}
        // A dialog lets only its own parts scroll.
        onWheel={(event) => event.stopPropagation()}
      >
        {offered.map((suggestion, index) => (
          // biome-ignore lint/a11y/useKeyWithClickEvents: the field has the focus and handles the keys
          // biome-ignore lint/a11y/useFocusableInteractive: see above
          <div
            key={suggestion}
            ref={index === place ? (row) => row?.scrollIntoView({ block: 'nearest' }) : undefined}
            id={`${id}-${index}`}
            role="option"
            aria-selected={index === place}
            onPointerDown={(event) => event.preventDefault()}
            onClick={() => change(suggestion, false)}
            className={mergeClassNames(
              floatingRow,
              'wrap-anywhere min-h-7 whitespace-pre-wrap hover:bg-hover aria-selected:bg-hover',
            )}
          >
            {visibleName(suggestion)}
          </div>
        ))}
      </PopoverContent>
    </Primitive.Root>
  );
}

function matching(suggestions: readonly string[], typed: string): string[] {
  // An empty field gives an empty part, which every text contains, so all suggestions fit.
  const part = typed.trim().toLowerCase();
  // A suggestion equal to the text has nothing to add and is left out; one that differs in case
  // stays, as "Environment" does for "environment". The cut comes after the filter, so later
  // entries can still be found by typing.
  return suggestions
    .filter((suggestion) => suggestion !== typed && suggestion.toLowerCase().includes(part))
    .slice(0, mostShown);
}
