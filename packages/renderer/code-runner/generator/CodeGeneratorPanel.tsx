/*
 * Shows the code generator in a dialog that users can resize, or a notice in its place when the
 * connected server is one that the programs cannot sign in to. The dialog's own props stay here,
 * and the rest of them, which say what the program is about, go on to the generator. Closing from
 * inside takes the same way as closing the dialog, through `onOpenChange(false)`.
 */
import { CodeXml } from 'lucide-react';
import { NeedsAws, useProviderCapabilities } from '../../connections/index.ts';
import {
  Dialog,
  DialogDescription,
  DialogTitle,
  ToolDialogContent,
  ToolDialogHeader,
} from '../../ui/index.ts';
import type { ToolDialogProps } from '../../window/index.ts';
import { CodeGenerator } from './CodeGenerator.tsx';
import { useDialogSize } from './useDialogSize.ts';

/** Writes programs about a bucket, a folder or an object, and runs them. */
export function CodeGeneratorPanel({ isOpen, onOpenChange, ...subject }: ToolDialogProps) {
  const { isCompatible } = useProviderCapabilities();
  // Called in both cases, as a hook must be, though the notice uses neither value and keeps the
  // dialog's usual size. The hook measures the parent element of the grip, so the grip has to stay
  // directly inside the box that gets `style`.
  const { style, grip } = useDialogSize({ width: 1200, height: 800 });
  return (
    <Dialog open={isOpen} onOpenChange={onOpenChange}>
      <ToolDialogContent className="max-w-none" style={isCompatible ? undefined : style}>
        <ToolDialogHeader>
          <DialogTitle>
            <CodeXml aria-hidden />
            Generate S3 Code
          </DialogTitle>
          <DialogDescription>
            Generate production-ready code snippets for your S3 operations
          </DialogDescription>
        </ToolDialogHeader>
        {isCompatible ? (
          <NeedsAws
            feature="The code generator"
            description="Its programs cannot sign in to the server that you are connected to."
          />
        ) : (
          <>
            <CodeGenerator {...subject} onClose={() => onOpenChange(false)} />
            <div
              title="Drag to resize"
              className="absolute right-0 bottom-0 size-5 cursor-nwse-resize touch-none text-muted"
              {...grip}
            >
              <svg aria-hidden viewBox="0 0 20 20" className="size-full stroke-current opacity-60">
                <path d="m9 17 8-8m-4 8 4-4" />
              </svg>
            </div>
          </>
        )}
      </ToolDialogContent>
    </Dialog>
  );
}
