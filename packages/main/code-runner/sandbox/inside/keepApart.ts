import { captureStreams } from './capturingConsole.ts';
import { lockSockets } from './lockProcess.ts';

// Runs before a program that gets `process` as it is, and takes out of it what reaches other processes.

// The usual outputs are sockets themselves.
captureStreams(console);
for (const name of ['kill', '_kill', '_debugProcess']) Reflect.deleteProperty(process, name);
lockSockets();
