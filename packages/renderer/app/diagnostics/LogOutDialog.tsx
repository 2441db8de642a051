/*
 * Puts the log-out question and runs logOut from useLogOut when it is confirmed. While that runs,
 * both buttons are disabled and wishes to close, such as Escape, are dropped. Once logOut has
 * resolved, the caller is told to close the dialog, with no regard to how the log-out went.
 */
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '../../ui/index.ts';
import { useLogOut } from './useLogOut.ts';

interface LogOutDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/** Asks whether to log out, and does it. It stays while that runs. */
export function LogOutDialog({ open, onOpenChange }: LogOutDialogProps) {
  const [isRunning, logOut] = useLogOut();
  return (
    <AlertDialog open={open} onOpenChange={(wanted) => isRunning || onOpenChange(wanted)}>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>Log out of this machine?</AlertDialogTitle>
          <AlertDialogDescription className="whitespace-pre-line">
            {
              'Active transfers, syncs, and scans will stop. Saved AWS profiles and sync configurations are kept.\n\nYou will need to sign in to your account again.'
            }
          </AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel disabled={isRunning}>Cancel</AlertDialogCancel>
          <AlertDialogAction
            variant="destructive"
            disabled={isRunning}
            onClick={(event) => {
              // Keeps the click from closing the dialog at once. onOpenChange is then called
              // without the isRunning check, as this closing is the one that must get through.
              event.preventDefault();
              void logOut().then(() => onOpenChange(false));
            }}
          >
            {isRunning ? 'Logging out…' : 'Yes, log out'}
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}
