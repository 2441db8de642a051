import { useEffect, useEffectEvent, useRef, useState } from 'react';

/** Gives the first field of a form the focus when the user opens it. In the end, what opened it gets it back. */
export function useFormFocus(isOpened: boolean) {
  const form = useRef<HTMLFormElement>(null);
  // Before a field can take it by itself.
  const [opener] = useState(() => document.activeElement as HTMLElement | null);
  const begin = useEffectEvent(() => {
    if (!isOpened) return;
    if (!form.current?.contains(document.activeElement))
      form.current?.querySelector<HTMLElement>('input, textarea, [role=combobox]')?.focus();
    return () => {
      // A moment later, as it may be held until the change has ended. Who has gone on is left alone.
      requestAnimationFrame(() => document.activeElement?.contains(opener) && opener?.focus());
    };
  });
  useEffect(() => begin(), []);
  return form;
}
