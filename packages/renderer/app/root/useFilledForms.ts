import { useEffect, useState } from 'react';

/** Whether a dialog is open in which the user has entered something and not sent it off. */
export function useFilledForms(): boolean {
  const [isFilled, setFilled] = useState(false);
  useEffect(() => {
    const forms = new Set<Element>();
    const look = () => {
      for (const form of forms) if (!form.isConnected) forms.delete(form);
      if (forms.size === 0) removals.disconnect();
      setFilled(forms.size > 0);
    };
    const removals = new MutationObserver(look);
    const onInput = ({ target }: Event) => {
      const form = (target as Element).closest('[role=dialog] form');
      if (!form || forms.has(form)) return;
      forms.add(form);
      removals.observe(document.body, { childList: true, subtree: true });
      look();
    };
    const onSubmit = ({ target }: Event) => {
      if (forms.delete(target as Element)) look();
    };
    // Not before the form itself has heard of it: drawn anew in between, it would lose what was typed.
    document.addEventListener('input', onInput);
    document.addEventListener('submit', onSubmit);
    return () => {
      removals.disconnect();
      document.removeEventListener('input', onInput);
      document.removeEventListener('submit', onSubmit);
    };
  }, []);
  return isFilled;
}
