import type { Dialog } from 'radix-ui';
import {
  type ComponentProps,
  type ComponentType,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';

/** By modal surface: what may get the focus back when it goes, the nearest first. */
const openersOf = new WeakMap<Element, HTMLElement[]>();

type ContentProps = ComponentProps<typeof Dialog.Content>;

/** A modal surface of the given kind. It gives the focus back to what had it before, and stays while toasts are used. */
export function ModalContent({
  of,
  ref,
  onCloseAutoFocus,
  onInteractOutside,
  onBlur,
  ...rest
}: ContentProps & { of: ComponentType<never> }) {
  const Content = of as ComponentType<ContentProps>;
  const surface = useRef<HTMLDivElement>(null);
  useImperativeHandle(ref, () => surface.current!, []);
  const [openers] = useState(() => openersFrom(document.activeElement));
  useLayoutEffect(() => {
    openersOf.set(surface.current!, openers);
  }, [openers]);
  return (
    <Content
      ref={surface}
      onCloseAutoFocus={(event) => {
        onCloseAutoFocus?.(event);
        if (event.defaultPrevented) return;
        event.preventDefault();
        // Whoever has taken it meanwhile keeps it.
        if (document.activeElement === document.body) openers.find((opener) => opener.isConnected)?.focus();
      }}
      onInteractOutside={(event) => {
        if ((event.target as Element).closest('[data-slot=toast-viewport]')) event.preventDefault();
        onInteractOutside?.(event);
      }}
      onBlur={(event) => {
        onBlur?.(event);
        // A pressed button that is disabled meanwhile would leave the keyboard to the page underneath.
        if (event.target.matches(':disabled')) surface.current?.focus();
      }}
      {...rest}
    />
  );
}

/** The row of a menu, or a field in a dialog, is gone by then: what opened those takes its place. */
function openersFrom(element: Element | null): HTMLElement[] {
  if (!(element instanceof HTMLElement) || element === document.body) return [];
  const surface = element.closest('[role=menu], [role=dialog], [role=alertdialog]');
  if (!surface) return [element];
  const button = document.querySelector(`[aria-controls="${surface.id}"]`);
  return [element, ...(openersOf.get(surface) ?? openersFrom(button))];
}

/** The element at the page's end that holds a modal surface and its veil. It fades with them. */
export const modalLayer = 'has-[>[data-state=closed]]:animate-fade-out';
/** What dims the window under the surface. */
export const modalVeil = 'fixed inset-0 z-50 animate-fade-in bg-scrim';
