import { Tooltip as Primitive } from 'radix-ui';
import { type ComponentProps, createContext, type FocusEvent, useContext } from 'react';
import { isWalkedTo } from './isWalkedTo.ts';
import { mergeClassNames } from './mergeClassNames.ts';
import { visibleNode } from './visibleNode.ts';

const InsideProvider = createContext(false);

/** Lets the tooltips within it follow each other at once, after the first has waited for `delayDuration`. */
export function TooltipProvider({ delayDuration = 300, ...rest }: ComponentProps<typeof Primitive.Provider>) {
  return (
    <InsideProvider value={true}>
      <Primitive.Provider delayDuration={delayDuration} {...rest} />
    </InsideProvider>
  );
}

/** A short text about a control, shown while it is pointed at or has the keyboard's focus. */
export function Tooltip(props: ComponentProps<typeof Primitive.Root>) {
  const tooltip = <Primitive.Root {...props} />;
  return useContext(InsideProvider) ? tooltip : <TooltipProvider>{tooltip}</TooltipProvider>;
}

/** The control that the text is about; with `asChild`, the caller's own. */
export function TooltipTrigger({ onFocus, ...rest }: ComponentProps<typeof Primitive.Trigger>) {
  const focus = (event: FocusEvent<HTMLButtonElement>) => {
    onFocus?.(event);
    if (!isWalkedTo(event.currentTarget)) event.preventDefault();
  };
  return <Primitive.Trigger onFocus={focus} {...rest} />;
}

/** The text. */
export function TooltipContent({
  className,
  sideOffset = 6,
  children,
  ...rest
}: ComponentProps<typeof Primitive.Content>) {
  return (
    <Primitive.Portal>
      <Primitive.Content
        data-slot="tooltip-content"
        sideOffset={sideOffset}
        collisionPadding={8}
        className={mergeClassNames(
          'z-70 max-w-80 select-none text-balance rounded-md bg-ink px-2 py-1 text-2xs text-canvas shadow-menu',
          'origin-(--radix-tooltip-content-transform-origin) animate-pop-in data-[state=closed]:animate-pop-out',
          '[&_kbd]:border-canvas/30 [&_kbd]:bg-canvas/15 [&_kbd]:text-canvas',
          className,
        )}
        {...rest}
      >
        {visibleNode(children)}
        <Primitive.Arrow width={10} height={5} className="fill-ink" />
      </Primitive.Content>
    </Primitive.Portal>
  );
}
