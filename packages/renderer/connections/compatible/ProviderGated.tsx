/*
 * Wraps a dialog component in one that asks the capability gate first. Unless the gate answers
 * 'blocked', the wrapped dialog gets its props untouched; otherwise a small dialog with the reason
 * takes its place. Both obey the same isOpen and onOpenChange, so the caller opens and closes them
 * alike.
 */
import type { ReactNode } from 'react';
import {
  Button,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../../ui/index.ts';
import type { CapabilityName } from './capabilityGate.ts';
import { ProviderUnsupportedNotice } from './ProviderUnsupportedNotice.tsx';
import { useCapabilityGate } from './useProviderCapabilities.ts';

interface GatedDialogProps {
  isOpen: boolean;
  onOpenChange: (open: boolean) => void;
}

interface Gate {
  capability: CapabilityName;
  /** What the notice calls it, as in "Object tagging". */
  feature: string;
}

/** The dialog, or why the connection's provider does not have what it is for. */
export function ProviderGated<Props extends GatedDialogProps>(
  Gated: (props: Props) => ReactNode,
  { capability, feature }: Gate,
) {
  // ProviderGated belongs outside of rendering: each call makes a new component type, which React
  // would mount afresh and so lose the dialog's state.
  const GatedDialog = (props: Props) => {
    const gate = useCapabilityGate(capability);
    // 'partial' and 'untested' still open the real dialog.
    if (gate.state !== 'blocked') return <Gated {...props} />;
    const { isOpen, onOpenChange } = props;
    return (
      <Dialog open={isOpen} onOpenChange={onOpenChange}>
        <DialogContent hideClose className="max-w-md">
          <DialogHeader>
            <DialogTitle>{feature}</DialogTitle>
            <DialogDescription>Not supported by {gate.providerLabel ?? 'this provider'}</DialogDescription>
          </DialogHeader>
          <ProviderUnsupportedNotice gate={gate} feature={feature} />
          <DialogFooter>
            <Button variant="outline" onClick={() => onOpenChange(false)}>
              OK
            </Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
    );
  };
  // An arrow function passed in directly has no name, which gives 'ProviderGated(Modal)'.
  GatedDialog.displayName = `ProviderGated(${Gated.name || 'Modal'})`;
  return GatedDialog;
}
