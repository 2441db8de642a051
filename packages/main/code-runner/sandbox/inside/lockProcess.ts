import { BlockList, connect, type Socket } from 'node:net';

/** What Node.js itself uses of `process` while a script runs. None of it reaches beyond this process. */
const needed = new Set<PropertyKey>([
  ...['version', 'versions', 'arch', 'platform', 'release', 'features', 'env', 'cwd', 'hrtime'],
  ...['nextTick', 'emitWarning', '_tickCallback', '_fatalException', '_exiting', 'exitCode'],
  ...['stdout', 'stderr', '_events', '_eventsCount', '_maxListeners', 'domain'],
]);

/** Takes out of this process what could reach others: a script may find its way to all that is left. */
export function lockProcess(): void {
  for (const name of Reflect.ownKeys(process)) if (!needed.has(name)) Reflect.deleteProperty(process, name);
  lockSockets();
}

type ConnectHandle = (this: unknown, request: unknown, address: string, port: number) => number;

/** Sockets connect by TCP alone: not to the keyring, and not to where a cloud's machine finds its own keys. */
export function lockSockets(): void {
  const local = prototypeOfHandle(connect({ path: '/' }));
  for (const name of Object.getOwnPropertyNames(local)) Reflect.deleteProperty(local, name);

  const machineKeys = new BlockList();
  machineKeys.addSubnet('169.254.0.0', 16);
  machineKeys.addSubnet('fe80::', 10, 'ipv6');
  machineKeys.addSubnet('fd00:ec2::', 32, 'ipv6');
  const isRefused = machineKeys.check.bind(machineKeys);
  const { apply } = Reflect;
  const tcp = prototypeOfHandle(connect({ host: '127.0.0.1', port: 1 })) as Record<string, ConnectHandle>;
  for (const [name, family] of [
    ['connect', 'ipv4'],
    ['connect6', 'ipv6'],
  ] as const) {
    const original = tcp[name]!;
    const value: ConnectHandle = function (...request) {
      return isRefused(request[1], family) ? accessDenied : apply(original, this, request);
    };
    Reflect.defineProperty(tcp, name, { value, writable: false, configurable: false });
  }
}

/** What libuv answers when the system refuses something. */
const accessDenied = process.platform === 'win32' ? -4092 : -13;

function prototypeOfHandle(socket: Socket): object {
  const { _handle: handle } = socket as Socket & { _handle: object };
  socket.on('error', () => {}).destroy();
  return Object.getPrototypeOf(handle);
}
