import { type ComponentProps, type SyntheticEvent, useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { isWalkedTo } from './isWalkedTo.ts';
import { Tooltip, TooltipContent, TooltipTrigger } from './Tooltip.tsx';

/** How long the pointer rests on a control before its tooltip comes. */
const delay = 300;

/**
 * Shows the `data-hint` of the `relative` control that is pointed at or has the keyboard's focus as its tooltip. There
 * is one for all of them: the tooltips of thousands of buttons would make a long list slow.
 */
export function HintArea(props: ComponentProps<'div'>) {
  const [hinted, setHinted] = useState<{ control: Element; isShown: boolean }>();
  const rest = () => setHinted(undefined);
  const control = hinted?.control;

  useEffect(() => {
    if (!control) return;
    // The pointer may have left it just now.
    const show = () => setHinted((now) => (now?.control === control ? { control, isShown: true } : now));
    const timer = setTimeout(show, delay);
    return () => clearTimeout(timer);
  }, [control]);

  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it only watches the controls within */}
      <div
        onPointerOver={(event) => {
          const next = hintedControl(event);
          // From one control to the next, the tooltip follows at once.
          setHinted((now) => (next ? { control: next, isShown: now?.isShown ?? false } : undefined));
        }}
        onPointerLeave={rest}
        onPointerDown={rest}
        onFocus={(event) => {
          const next = isWalkedTo(event.target) && hintedControl(event);
          if (next) setHinted({ control: next, isShown: true });
        }}
        onBlur={rest}
        {...props}
      />
      {hinted?.isShown && <Hint control={hinted.control} onClose={rest} />}
    </>
  );
}

function hintedControl({ target }: SyntheticEvent): Element | null {
  return (target as Element).closest('[data-hint]');
}

function Hint({ control, onClose }: { control: Element; onClose: () => void }) {
  // A control that is taken away does not tell that it has lost the focus.
  useEffect(() => {
    const observer = new ResizeObserver(() => control.isConnected || onClose());
    observer.observe(control);
    return () => observer.disconnect();
  }, [control, onClose]);
  return createPortal(
    <Tooltip open onOpenChange={onClose}>
      <TooltipTrigger asChild>
        <span aria-hidden className="pointer-events-none absolute inset-0" />
      </TooltipTrigger>
      <TooltipContent>{control.getAttribute('data-hint')}</TooltipContent>
    </Tooltip>,
    control,
  );
}
