import { useEffect } from 'react';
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
import { notHereYetStore, subscribeWindowEvent, tellUnbuilt } from '../../window/index.ts';
import { awaitedScreens } from './isBuilt.ts';

/** Answers for the features that this version does not have yet: it says so. */
export function UnbuiltFeatures() {
  const { isOpen, feature } = useStore(notHereYetStore);
  const close = () => notHereYetStore.setState({ isOpen: false });

  useEffect(() => {
    const ends = awaitedScreens.map((action) =>
      subscribeWindowEvent(`mirelo:open-${action}`, () => tellUnbuilt(action)),
    );
    return () => {
      for (const end of ends) end();
    };
  }, []);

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
