/*
 * Shows a dialog about a feature whenever `notHereYetStore` says it is open, so any code that sets
 * the store can raise it.
 */
import { useStore } from 'zustand';
import {
  Button,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../../ui/index.ts';
import { notHereYetStore } from '../../window/index.ts';

/** Answers for the features that this version does not have yet: it says so. */
export function UnbuiltFeatures() {
  const { isOpen, feature } = useStore(notHereYetStore);
  // `setState` merges, so `feature` keeps its name and the sentence stays whole while the dialog
  // closes.
  const close = () => notHereYetStore.setState({ isOpen: false });

  return (
    <Dialog open={isOpen} onOpenChange={close}>
      <DialogContent className="max-w-sm">
        <DialogHeader>
          <DialogTitle>Not here yet</DialogTitle>
          <DialogDescription>{feature} will come with a later version of Corvane.</DialogDescription>
        </DialogHeader>
        <DialogFooter>
          <Button onClick={close}>OK</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
