import { ClientRequest } from 'node:http';
import type { Readable } from 'node:stream';
import type { MiddlewareStack } from '@smithy/types';
import { MultipartUnansweredError } from './errors.ts';

/** For each part, the SDK would open a connection of its own, wait for leave to send, and warn when it has to go again. */
export function fitForStreaming<Input extends object, Output extends object>({
  middlewareStack,
}: {
  middlewareStack: MiddlewareStack<Input, Output>;
}): void {
  middlewareStack.add(
    (next, context) => (args) => {
      const { headers, body } = args.request as { headers: Record<string, string>; body: Readable };
      // To add a checksum, the SDK wraps the body in a stream to which nobody listens. A stop would end the program.
      body.on('error', () => {});
      delete headers.Expect;
      delete context.logger;
      return next(args);
    },
    { name: 'corvaneStreaming', step: 'build', priority: 'low' },
  );
}

/** The SDK does not show its request, but pipes the body into it. */
export function watchRequest(body: Readable, longestStandstill: number, onStart?: () => void): void {
  const pipe = body.pipe;
  body.pipe = (destination, options) => {
    if (destination instanceof ClientRequest) {
      onStart?.();
      giveUpAtStandstill(destination, longestStandstill);
      // A request that was refused early would keep its connection.
      body.on('close', () => destination.writableEnded || destination.destroy());
    }
    return pipe.call(body, destination, options) as typeof destination;
  };
}

function giveUpAtStandstill(request: ClientRequest, longest: number): void {
  const startedAt = performance.now();
  request.setTimeout(longest);
  request.on('timeout', () => {
    const error = request.writableFinished
      ? new MultipartUnansweredError('The server took a part of the file, but did not answer.')
      : new Error(`Nothing moved on the connection for ${longest / 1000} seconds.`);
    request.destroy(Object.assign(error, { code: 'ETIMEDOUT' }));
  });
  // Of what the system has taken, much may still wait for a slow line.
  request.on('finish', () => request.setTimeout(Math.max(2 * longest, 4 * (performance.now() - startedAt))));
}
