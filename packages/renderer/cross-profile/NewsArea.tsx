import { type ReactNode, useEffect, useRef } from 'react';

/** Comes into sight with everything new in it, such as the outcome of a check. */
export function NewsArea({ news, children }: { news: unknown; children: ReactNode }) {
  const area = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (news) area.current?.scrollIntoView({ block: 'nearest' });
  }, [news]);
  return (
    <div ref={area} className="scroll-my-5">
      {children}
    </div>
  );
}
