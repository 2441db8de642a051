import { lazy } from 'react';

/** The editor for long texts, loaded when a screen first shows it: put it into a `Suspense` with a placeholder. */
export const LazyCodeEditor = lazy(async () => ({
  default: (await import('./CodeEditor.tsx')).CodeEditor,
}));
