import { useRef } from 'react';
import {
  BucketIcon,
  ExactName,
  Sheet,
  SheetContent,
  SheetDescription,
  SheetHeader,
  SheetTitle,
} from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { BucketPropertiesContent } from './BucketPropertiesContent.tsx';

type Props = Pick<ToolDialogProps, 'bucketName' | 'isOpen' | 'onOpenChange'>;

/** What is known of a bucket, at the window's right edge. Nothing is read until it opens. */
export function BucketPropertiesSheet({ bucketName, isOpen, onOpenChange }: Props) {
  const body = useRef<HTMLDivElement>(null);
  return (
    <Sheet open={isOpen} onOpenChange={onOpenChange}>
      <SheetContent
        className="w-full gap-0 overflow-hidden p-0 sm:max-w-md"
        // The sheet is for reading: the keyboard scrolls it before it comes to the first button.
        onOpenAutoFocus={(event) => {
          event.preventDefault();
          body.current?.focus();
        }}
      >
        <SheetHeader className="border-line border-b px-5 pt-5 pb-4">
          <SheetTitle className="wrap-anywhere">
            <BucketIcon aria-hidden />
            <ExactName name={bucketName || '—'} className="text-base" />
          </SheetTitle>
          <SheetDescription>Bucket properties &amp; configuration</SheetDescription>
        </SheetHeader>
        <div ref={body} tabIndex={-1} className="min-h-0 flex-1 overflow-y-auto px-5 outline-none">
          {bucketName && <BucketPropertiesContent bucketName={bucketName} />}
        </div>
      </SheetContent>
    </Sheet>
  );
}
