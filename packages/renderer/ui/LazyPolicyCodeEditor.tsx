import { lazy } from 'react';

/** The editor for policies, loaded when a screen first shows it: put it into a `Suspense` with a loading text. */
export const LazyPolicyCodeEditor = lazy(async () => ({
  default: (await import('./PolicyCodeEditor.tsx')).PolicyCodeEditor,
}));
