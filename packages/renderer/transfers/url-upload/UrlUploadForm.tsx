import { visibleName } from '@corvane/bridge/visibleText.ts';
import { zodResolver } from '@hookform/resolvers/zod';
import { type ComponentProps, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useForm, useWatch } from 'react-hook-form';
import type { z } from 'zod';
import { messageOf } from '../../answers/messageOf.ts';
import {
  Alert,
  Button,
  CollapsibleSection,
  DialogBody,
  Form,
  FormControl,
  FormDescription,
  FormField,
  FormItem,
  FormLabel,
  FormMessage,
  FramedDialogFooter,
  Input,
  Textarea,
} from '../../ui/index.ts';
import { fileNameFromUrl } from './sourceUrl.ts';
import { urlUploadFormSchema } from './urlUploadFormSchema.ts';
import { useStartUrlUpload } from './useStartUrlUpload.ts';

interface Props {
  bucketName: string;
  currentPath: string;
  begun: { url: string; fileName: string } | undefined;
  /** Runs a submit, one at a time. */
  run: (submit: () => Promise<void>) => Promise<void>;
  isPending: boolean;
  onClose: () => void;
}

/** The fields of the dialog and its buttons. */
export function UrlUploadForm({ bucketName, currentPath, begun, run, isPending, onClose }: Props) {
  const startUrlUpload = useStartUrlUpload();
  const form = useForm({
    resolver: zodResolver(urlUploadFormSchema),
    defaultValues: { url: '', fileName: '', headersText: '', ...begun },
  });
  const { control, setValue, setFocus, setError, clearErrors, formState } = form;
  const name = useWatch({ control, name: 'fileName' }).trim();
  const [showsHeaders, setShowsHeaders] = useState(false);
  /** The name is not to follow the address any more. */
  const isNameGiven = useRef(begun !== undefined);

  const suggestName = (url: string) => {
    const suggestion = fileNameFromUrl(url);
    if (isNameGiven.current || !suggestion) return;
    setValue('fileName', suggestion);
    clearErrors('fileName');
  };

  /** Gives the keyboard back when the fields can be used again. */
  const focusAfterwards = useRef<() => void>(undefined);
  useEffect(() => {
    if (!isPending) focusAfterwards.current?.();
  }, [isPending]);

  const submit = async ({ headersText: headers, ...source }: z.output<typeof urlUploadFormSchema>) => {
    const focused = document.activeElement as HTMLElement | null;
    focusAfterwards.current = () => focused?.focus();
    try {
      if (await startUrlUpload({ bucketName, s3BasePrefix: currentPath, headers, ...source })) onClose();
      // There is an object of this name, which stays: another name can be typed.
      else focusAfterwards.current = () => setFocus('fileName', { shouldSelect: true });
    } catch (error) {
      const type = error instanceof Error ? error.name : '';
      setError('root', { type, message: messageOf(error, "Couldn't start the URL upload.") });
    }
  };
  const { root } = formState.errors;

  return (
    <Form {...form}>
      <form
        onSubmit={form.handleSubmit(
          (values) => run(() => submit(values)),
          // A folded field could not take the focus.
          ({ headersText }) => headersText && flushSync(() => setShowsHeaders(true)),
        )}
        noValidate
        autoComplete="off"
        className="contents"
      >
        <DialogBody className="grid gap-4">
          {begun && (
            <Alert variant="info">
              The link of this upload was refused or is not kept any more: paste a working one. What is still
              here of the same file is not fetched again.
            </Alert>
          )}
          <TextField
            name="url"
            label="Source URL"
            placeholder="https://example.com/files/archive.zip"
            disabled={isPending}
            onType={suggestName}
          />
          <TextField
            name="fileName"
            label="Save as"
            placeholder="file.zip"
            disabled={isPending}
            onType={() => {
              isNameGiven.current = true;
            }}
          >
            <FormDescription className="wrap-anywhere max-h-15 overflow-y-auto whitespace-pre-wrap">
              {`Stored as /${visibleName(currentPath + (name || '<filename>'))}`}
            </FormDescription>
          </TextField>
          <CollapsibleSection
            title="Advanced — custom request headers"
            open={showsHeaders}
            onOpenChange={setShowsHeaders}
          >
            <FormField
              control={control}
              name="headersText"
              render={({ field }) => (
                <FormItem>
                  <FormLabel className="sr-only">Request headers</FormLabel>
                  <FormControl>
                    <Textarea
                      {...field}
                      placeholder={'Authorization: Bearer eyJhbGciOi…\nX-Custom-Header: value'}
                      autoComplete="off"
                      spellCheck={false}
                      disabled={isPending}
                      className="max-h-40 min-h-24 font-mono text-code"
                    />
                  </FormControl>
                  <FormMessage />
                  <FormDescription>
                    One <code className="font-mono">Header-Name: value</code> per line. Used when the source
                    URL needs auth or other custom headers.
                  </FormDescription>
                </FormItem>
              )}
            />
          </CollapsibleSection>
        </DialogBody>
        <FramedDialogFooter>
          {/* Not among the fields, as it could scroll out of sight there. */}
          {root?.message && (
            <Alert
              variant={root.type === 'UploadCanceledError' ? 'default' : 'destructive'}
              className="mb-1 max-h-30 w-full overflow-y-auto"
            >
              {root.message}
            </Alert>
          )}
          <Button variant="outline" disabled={isPending} onClick={onClose}>
            Cancel
          </Button>
          <Button type="submit" disabled={!bucketName} loading={isPending} loadingText="Starting…">
            Start Upload
          </Button>
        </FramedDialogFooter>
      </form>
    </Form>
  );
}

interface TextFieldProps extends Pick<ComponentProps<'input'>, 'placeholder' | 'disabled' | 'children'> {
  name: 'url' | 'fileName';
  label: string;
  onType: (text: string) => void;
}

/** A line to type into, of which the browser remembers nothing. The children stand under it. */
function TextField({ name, label, onType, children, ...rest }: TextFieldProps) {
  return (
    <FormField<z.input<typeof urlUploadFormSchema>>
      name={name}
      render={({ field }) => (
        <FormItem>
          <FormLabel>{label}</FormLabel>
          <FormControl>
            <Input
              {...field}
              onChange={(event) => {
                field.onChange(event);
                onType(event.target.value);
              }}
              autoComplete="off"
              spellCheck={false}
              {...rest}
            />
          </FormControl>
          <FormMessage />
          {children}
        </FormItem>
      )}
    />
  );
}
