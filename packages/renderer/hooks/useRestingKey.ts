import { useEffect, useState } from 'react';

/** In milliseconds. Who goes on sooner has only passed by. */
const shortestLook = 150;

/**
 * The key of the object that the user stays at, for what is asked of S3. The one he goes to counts at once; of several
 * in quick succession, only the last does.
 */
export function useRestingKey(key: string): string {
  const [look, setLook] = useState(() => ({ key, since: Date.now(), resting: key }));
  if (look.key !== key) {
    const since = Date.now();
    setLook({ key, since, resting: since - look.since < shortestLook ? look.resting : key });
  }
  useEffect(() => {
    if (look.resting === look.key) return;
    const timer = setTimeout(() => setLook({ ...look, resting: look.key }), shortestLook);
    return () => clearTimeout(timer);
  }, [look]);
  return look.resting;
}
