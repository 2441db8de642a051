/*
 * Shows either a form for starting a proxy or the address of the one that runs, depending on
 * whether the hook's state holds a proxy. The form's values live here, while the proxy, its errors
 * and its end come from the hook in the parent. Pressing a button calls the hook, whose new state
 * changes the view and may move the keyboard.
 */
import { useEffect, useId, useRef, useState } from 'react';
import { formatDateTime } from '../../text/formatDateTime.ts';
import {
  Button,
  Checkbox,
  FieldHint,
  InlineNotice,
  Input,
  Label,
  Section,
  UrlField,
} from '../../ui/index.ts';
import type { useLocalProxy } from './useLocalProxy.ts';

interface Props {
  /**
   * The parent calls the hook, so the proxy ends with the parent and not when this section alone
   * goes away.
   */
  proxy: ReturnType<typeof useLocalProxy>;
  /** Brings it into sight with the keyboard in it. */
  isFocused: boolean;
}

/** Hands an object to a program on this computer. */
export function LocalObjectProxy({ proxy: { state, failure, start, stop }, isFocused }: Props) {
  const { proxy, ending, error } = state;
  // Kept as text, so that the field can be empty while the user types.
  const [lifetime, setLifetime] = useState('15');
  const [allowCors, setAllowCors] = useState(false);
  // Form and address are never shown together, so at most one of these two refs is filled.
  const field = useRef<HTMLInputElement>(null);
  const copyButton = useRef<HTMLButtonElement>(null);
  // Never set again: it remembers the state at the first render for the comparison below.
  const [firstState] = useState(state);
  const id = useId();
  const ttlMinutes = Number(lifetime);
  // An empty field becomes 0 and fails the range, 1.5 is not whole, and text that is no number
  // gives NaN, which is no integer.
  const isLifetime = Number.isInteger(ttlMinutes) && ttlMinutes >= 1 && ttlMinutes <= 60;

  // Scrolls first and then focuses without scrolling, or the browser could move the field away
  // from the middle. While a proxy runs there is no field, and nothing happens.
  useEffect(() => {
    if (!isFocused) return;
    field.current?.scrollIntoView({ block: 'center' });
    field.current?.focus({ preventScroll: true });
  }, [isFocused]);
  // Runs after the view has changed, so the refs fit it: after a start the copy button gets the
  // keyboard, after a stop or a declined review the field. An expiry is not awaited and leaves the
  // keyboard where it is.
  useEffect(() => {
    // What it began with is nothing new to the user.
    if (state.isAwaited && state !== firstState) (copyButton.current ?? field.current)?.focus();
  }, [state, firstState]);

  return (
    <Section title="Local object proxy">
      <div className="grid gap-3">
        <p className="text-muted">
          Serve this one object read-only to a tool on this computer, on 127.0.0.1 with an expiring URL. It
          stops when you close this preview.
        </p>
        {ending && <InlineNotice>{ending}</InlineNotice>}
        {error && <InlineNotice variant="danger">{error}</InlineNotice>}
        {proxy ? (
          <>
            <UrlField
              label="Local proxy URL"
              url={proxy.url}
              copied={{ title: 'URL Copied', message: 'Local proxy URL copied to clipboard.' }}
              failed={{ message: 'Could not copy URL. Copy it manually from the field.' }}
              copyButton={copyButton}
            />
            {failure && (
              <InlineNotice variant="warning" title="A program could not read the object">
                {failure}
              </InlineNotice>
            )}
            <div className="flex items-center justify-between gap-3">
              <p className="text-muted">
                Expires <time dateTime={proxy.expiresAt}>{formatDateTime(proxy.expiresAt)}</time>
              </p>
              <Button variant="outline" loading={stop.isPending} onClick={stop.run}>
                Stop proxy
              </Button>
            </div>
          </>
        ) : (
          <form
            className="grid gap-1.5"
            noValidate
            onSubmit={(event) => {
              // Without this the browser would submit the form itself and load the page anew.
              event.preventDefault();
              // The form switches the browser's own validation off, so the range is checked here.
              // The hook puts failures into its state, and nothing has to wait for the result.
              if (isLifetime) void start.run({ ttlMinutes, allowCors });
            }}
          >
            <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
              <Label htmlFor={`${id}lifetime`}>Lifetime (minutes)</Label>
              <Input
                ref={field}
                id={`${id}lifetime`}
                type="number"
                min={1}
                max={60}
                className="-ml-2 w-18"
                aria-label="Local proxy lifetime in minutes"
                aria-invalid={!isLifetime}
                value={lifetime}
                onChange={(event) => setLifetime(event.target.value)}
              />
              <Label>
                <Checkbox checked={allowCors} onCheckedChange={(checked) => setAllowCors(checked === true)} />
                Allow CORS
              </Label>
              <Button
                type="submit"
                variant="outline"
                className="ml-auto"
                disabled={!isLifetime}
                loading={start.isPending}
                loadingText="Starting…"
              >
                Start local proxy
              </Button>
            </div>
            {!isLifetime && <FieldHint variant="error">Enter whole minutes from 1 to 60.</FieldHint>}
          </form>
        )}
      </div>
    </Section>
  );
}
