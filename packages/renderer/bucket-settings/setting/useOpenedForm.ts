import { useEffect, useEffectEvent, useRef, useState } from 'react';

/**
 * For a form that the user opens: it is shown whole, and its first field has the focus. In the end, what opened it gets the
 * focus back.
 */
export function useOpenedForm(isOpened: boolean) {
  const form = useRef<HTMLFormElement>(null);
  // Before a field can take it by itself.
  const [opener] = useState(() => document.activeElement as HTMLElement | null);
  const begin = useEffectEvent(() => {
    if (!isOpened || !form.current) return;
    if (!form.current.contains(document.activeElement))
      form.current.querySelector<HTMLElement>('input, textarea, [role=combobox]')?.focus();
    form.current.scrollIntoView({ block: 'nearest' });
    return () => {
      // A moment later, as it may be held until the change has ended. Who has gone on is left alone.
      requestAnimationFrame(() => document.activeElement?.contains(opener) && opener?.focus());
    };
  });
  useEffect(() => begin(), []);
  return form;
}
