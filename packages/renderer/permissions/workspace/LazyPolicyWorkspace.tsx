import { lazy } from 'react';

/** The roomy editor for a bucket's policy, loaded when it is first shown: put it into a `Suspense`. */
export const LazyPolicyWorkspace = lazy(async () => ({
  default: (await import('./PolicyWorkspace.tsx')).PolicyWorkspace,
}));
