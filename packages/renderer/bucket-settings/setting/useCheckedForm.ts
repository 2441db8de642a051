import { useState } from 'react';

/** Sends a form once nothing is wrong with it. What is `found` to be wrong, by field, shows from the first try on. */
export function useCheckedForm<Faults extends object>(found: Faults, send: () => unknown) {
  const [isTried, setIsTried] = useState(false);
  return {
    faults: isTried ? found : ({} as Partial<Faults>),
    submit() {
      setIsTried(true);
      if (!Object.values(found).some(Boolean)) void send();
    },
  };
}
