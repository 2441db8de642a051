import type { Dialog } from 'radix-ui';
import {
  type ComponentProps,
  type ComponentType,
  type MouseEvent,
  useImperativeHandle,
  useLayoutEffect,
  useReducer,
  useRef,
  useState,
} from 'react';

/** By modal surface: what may get the focus back when it goes, the nearest first. */
const openersOf = new WeakMap<Element, HTMLElement[]>();

/** By dialog: the disabled button whose focus it has. */
const heldFor = new WeakMap<Element, Element>();

/** What gets the focus back from the surface that goes now. A dialog that opens in its place takes them over. */
let awaiting: HTMLElement[] = [];

/** When and where the pointer was pressed last, and whether that was the second press of a double click. */
let lastPress = { at: Number.NEGATIVE_INFINITY, x: 0, y: 0, isSecond: false };
const notePress = ({ timeStamp: at, clientX: x, clientY: y }: PointerEvent) => {
  const isSecond = at - lastPress.at < 500 && Math.hypot(x - lastPress.x, y - lastPress.y) < 5;
  lastPress = { at, x, y, isSecond };
};
globalThis.addEventListener?.('pointerdown', notePress, true);

type ContentProps = ComponentProps<typeof Dialog.Content>;

/** A modal surface of the given kind. It gives the focus back to what had it before, and stays while toasts are used. */
export function ModalContent({
  of,
  ref,
  onCloseAutoFocus,
  onInteractOutside,
  onBlur,
  children,
  ...rest
}: ContentProps & { of: ComponentType<never> }) {
  const Content = of as ComponentType<ContentProps>;
  const surface = useRef<HTMLDivElement>(null);
  const [openers] = useState(() => openersFrom(document.activeElement));
  const [opening, openAnew] = useReducer((count: number) => count + 1, 0);
  useImperativeHandle(ref, () => surface.current!);
  useLayoutEffect(() => {
    openersOf.set(surface.current!, openers);
    // The browser takes the keyboard from a disabled button with its next frame only, and a Tab before would leave the
    // dialog.
    const focused = document.activeElement;
    if (focused?.matches(':disabled') && surface.current!.contains(focused))
      holdFocus(surface.current, focused);
  });
  return (
    <Content
      key={opening}
      ref={surface}
      asChild
      onCloseAutoFocus={(event) => {
        awaiting = [];
        onCloseAutoFocus?.(event);
        if (event.defaultPrevented) return;
        event.preventDefault();
        // Whoever has taken it meanwhile keeps it.
        if (document.activeElement !== document.body) return;
        // What is left of a tab that is not shown any more cannot take it.
        const opener = openers.find((one) => one.checkVisibility());
        // While the work of a button runs, its dialog has the focus.
        if (opener?.matches(':disabled'))
          holdFocus(opener.closest('[role=dialog], [role=alertdialog]'), opener);
        else opener?.focus();
      }}
      onInteractOutside={(event) => {
        const isToast = (event.target as Element).closest('[data-slot=toast-viewport]');
        // Who opens something as on the desktop may hit the place beside it with the second click.
        if (isToast || lastPress.isSecond) event.preventDefault();
        onInteractOutside?.(event);
      }}
      onEscapeKeyDown={(event) => {
        // A list of completions or a search in an editor ends before its dialog does.
        const editor = (event.target as Element).closest('.cm-editor');
        if (editor?.querySelector('.cm-tooltip-autocomplete')) return event.preventDefault();
        const endSearch = editor?.querySelector<HTMLElement>('.cm-search [name=close]');
        if (!endSearch) return;
        event.preventDefault();
        endSearch.click();
      }}
      onBlur={(event) => {
        onBlur?.(event);
        // A pressed button that is disabled meanwhile would leave the keyboard to the page underneath. A dialog that
        // has opened over this one keeps it.
        if (event.target.matches(':disabled') && !event.relatedTarget)
          holdFocus(surface.current, event.target);
      }}
      {...rest}
    >
      <Surface onReopen={openAnew}>{children}</Surface>
    </Content>
  );
}

interface SurfaceProps extends ComponentProps<'div'> {
  'data-state'?: 'open' | 'closed';
  /**
   * Told when it opens again while it still fades. It must start anew then: it would keep what was typed into it,
   * leave the focus where it is, and close at once, as the click on its opener began beside it.
   */
  onReopen: () => void;
}

/** The surface itself, which cannot be used any more while it fades. */
function Surface({ onReopen, 'data-state': state, ...rest }: SurfaceProps) {
  const fades = state === 'closed';
  const faded = useRef(false);
  const clicked = useRef<Element>(undefined);
  /** The second click of a double click is not meant for what has taken the place of the first one's button. */
  const skipSecondClick = (event: MouseEvent) => {
    const target = event.target as Element;
    if (event.detail <= 1) clicked.current = target.closest('button') ?? target;
    if (clicked.current?.checkVisibility()) return;
    event.preventDefault();
    event.stopPropagation();
  };
  useLayoutEffect(() => {
    if (faded.current && !fades) onReopen();
    faded.current = fades;
    // The browser does this with its next frame only, and a key that is pressed before would still act.
    const focused = document.activeElement;
    const surface = fades && focused?.closest('[inert]');
    if (!surface) return;
    awaiting = openersOf.get(surface) ?? [];
    (focused as HTMLElement).blur();
  }, [fades, onReopen]);
  return <div data-state={state} inert={fades} onClickCapture={skipSecondClick} {...rest} />;
}

/** Gives the focus of a disabled button to its dialog, and back once it can be pressed again, unless it went elsewhere. */
function holdFocus(surface: HTMLElement | null, button: Element): void {
  if (!surface) return;
  surface.focus();
  heldFor.set(surface, button);
  const observer = new MutationObserver(() => {
    if (button.matches(':disabled')) return;
    observer.disconnect();
    if (document.activeElement === surface) (button as HTMLElement).focus({ preventScroll: true });
  });
  observer.observe(button, { attributeFilter: ['disabled'] });
}

/** The row of a menu, or a field in a dialog, is gone by then: what opened those takes its place. */
function openersFrom(element: Element | null): HTMLElement[] {
  if (!(element instanceof HTMLElement) || element === document.body) return awaiting;
  const pressed = heldFor.get(element);
  if (pressed?.matches(':disabled') && element.contains(pressed)) return openersFrom(pressed);
  const surface = element.closest('[role=menu], [role=dialog], [role=alertdialog], dialog');
  if (!surface) return withHolders(element);
  const button = document.querySelector(`[aria-controls="${surface.id}"]`);
  return [...withHolders(element), ...(openersOf.get(surface) ?? openersFrom(button))];
}

/** Has the dialogs that open over the surface give the focus back to what has it now. */
export function keepOpeners(surface: Element): void {
  openersOf.set(surface, openersFrom(document.activeElement));
}

/** The element may be deleted in the dialog: then what held it gets the focus, such as its row's list. */
function withHolders(element: HTMLElement): HTMLElement[] {
  const holder = element.parentElement?.closest<HTMLElement>('[tabindex]');
  return [element, ...(holder ? withHolders(holder) : [])];
}

/** For `onOpenAutoFocus`: gives the keyboard to the surface itself, where Enter must not press its first button. */
export function focusSurface(event: Event): void {
  event.preventDefault();
  (event.currentTarget as HTMLElement).focus();
}

/** The element at the page's end that holds a modal surface and its veil. It fades with them. */
export const modalLayer = 'has-[>[data-state=closed]]:animate-fade-out';
/** A press on the veil leaves the focus where it is. */
export const keepFocus = (event: MouseEvent) => event.preventDefault();
/** What dims the window under the surface. */
export const modalVeil = 'fixed inset-0 z-50 animate-fade-in bg-scrim data-[state=closed]:animate-fade-out';
