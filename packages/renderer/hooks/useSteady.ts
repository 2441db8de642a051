import { useLayoutEffect, useRef, useState } from 'react';

type Functions<Names extends PropertyKey> = Record<Names, (...args: never[]) => unknown>;

/** Event handlers that keep their identity, and do what those of the latest drawing do. */
export function useSteady<Handlers extends Functions<keyof Handlers>>(handlers: Handlers): Handlers {
  const latest = useRef(handlers);
  useLayoutEffect(() => {
    latest.current = handlers;
  });
  const [steady] = useState(() => {
    const names = Object.keys(handlers) as (keyof Handlers)[];
    const call = (name: keyof Handlers) => [name, (...args: never[]) => latest.current[name](...args)];
    return Object.fromEntries(names.map(call)) as Handlers;
  });
  return steady;
}
