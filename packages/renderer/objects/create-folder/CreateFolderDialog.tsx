/*
 * Asks for a name, checks it against the schema and creates the folder under the current path. A
 * valid submit goes from handleSubmit to a single-flight function, which calls useCreateFolder,
 * reports the outcome in a toast and closes the dialog on success only. While the request runs,
 * the field, the buttons and the usual ways of closing are blocked. After a failure or a declined
 * review the dialog stays open with the name in it.
 */
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { zodResolver } from '@hookform/resolvers/zod';
import { useEffect } from 'react';
import { useForm } from 'react-hook-form';
import { describeFailure } from '../../answers/describeFailure.ts';
import { ReviewDeclined, useSingleFlight } from '../../requests/index.ts';
import {
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  ExactName,
  Form,
  FormControl,
  FormField,
  FormItem,
  FormLabel,
  FormMessage,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
  Input,
  useToast,
} from '../../ui/index.ts';
import { createFolderFormSchema } from './createFolderFormSchema.ts';
import { useCreateFolder } from './useCreateFolder.ts';

/**
 * The caller owns the open state: the dialog only asks for a change through onOpenChange.
 */
interface CreateFolderDialogProps {
  isOpen: boolean;
  onOpenChange: (open: boolean) => void;
  bucketName: string;
  /** The prefix of the folder that the new one goes into; empty for the bucket's root. */
  currentPath: string;
}

/** Makes a folder. Mount it anew for each opening. */
export function CreateFolderDialog({
  isOpen,
  onOpenChange,
  bucketName,
  currentPath,
}: CreateFolderDialogProps) {
  const { push } = useToast();
  const createFolder = useCreateFolder();
  // Submitting hands on what the schema returns, not the raw field, so the name reaches create
  // already trimmed, not empty and without "/".
  const form = useForm({
    resolver: zodResolver(createFolderFormSchema),
    defaultValues: { folderName: '' },
  });

  // Covers the whole attempt, review included, so a second submit meanwhile starts nothing, and
  // isPending holds until the attempt is settled.
  const { run: create, isPending } = useSingleFlight(async ({ folderName }: { folderName: string }) => {
    try {
      // The path is put in front as it stands, so it must be empty or end in "/". With "2024/" and
      // "trip" the key is "2024/trip/"; at the root it is "trip/".
      await createFolder({ bucketName, folderKey: `${currentPath}${folderName}/` });
      push({ variant: 'success', title: 'Folder created', message: folderName });
      // Calls the prop directly, because the dialog's own handler below ignores a close while
      // isPending is true.
      onOpenChange(false);
    } catch (error) {
      // Declining the review is the user's own choice and no failure, so there is no toast, and
      // the dialog stays open for another try.
      if (error instanceof ReviewDeclined) return;
      push({
        variant: 'error',
        title: 'Create Failed',
        message: describeFailure('create', folderName, error),
      });
    }
  });

  // The name stands there still when it could not be made.
  const { setFocus } = form;
  // A disabled input cannot hold the focus, so it has to be given back once the request is over.
  // The effect also runs on mount, which puts the cursor in the field when the dialog opens.
  useEffect(() => {
    if (!isPending) setFocus('folderName');
  }, [isPending, setFocus]);

  // The guard on onOpenChange drops Escape and similar closes during a request; hiding the close
  // button and disabling Cancel do the same for the visible controls.
  return (
    <Dialog open={isOpen} onOpenChange={(next) => !isPending && onOpenChange(next)}>
      <FramedDialogContent hideClose={isPending} className="max-w-md">
        <FramedDialogHeader>
          <DialogTitle>Create New Folder</DialogTitle>
          <DialogDescription className="wrap-anywhere max-h-25 overflow-y-auto">
            Create a folder in <strong className="font-semibold text-ink">{visibleName(bucketName)}</strong>{' '}
            at <ExactName name={`/${currentPath}`} />
          </DialogDescription>
        </FramedDialogHeader>
        <Form {...form}>
          <form onSubmit={form.handleSubmit(create)} noValidate className="contents">
            <DialogBody>
              <FormField
                control={form.control}
                name="folderName"
                render={({ field }) => (
                  <FormItem>
                    <FormLabel>Folder Name</FormLabel>
                    <FormControl>
                      <Input
                        {...field}
                        placeholder="Enter folder name"
                        autoComplete="off"
                        spellCheck={false}
                        disabled={isPending}
                      />
                    </FormControl>
                    <FormMessage />
                  </FormItem>
                )}
              />
            </DialogBody>
            <FramedDialogFooter>
              <Button variant="outline" disabled={isPending} onClick={() => onOpenChange(false)}>
                Cancel
              </Button>
              <Button type="submit" loading={isPending} loadingText="Creating...">
                Create Folder
              </Button>
            </FramedDialogFooter>
          </form>
        </Form>
      </FramedDialogContent>
    </Dialog>
  );
}
