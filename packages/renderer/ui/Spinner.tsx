import { LoaderCircle } from 'lucide-react';
import { mergeClassNames } from './mergeClassNames.ts';

/** A small turning ring; the text beside it says what is awaited. */
export function Spinner({ className }: { className?: string }) {
  return <LoaderCircle aria-hidden className={mergeClassNames('size-4 animate-spin', className)} />;
}
