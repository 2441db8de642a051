import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';

/** Starts a D-Bus session of its own (Linux) and answers its process and its address. */
export async function startSessionBus(
  env: NodeJS.ProcessEnv = process.env,
): Promise<{ bus: ChildProcess; address: string }> {
  const options = ['--session', '--nofork', '--nopidfile', '--print-address'];
  const bus = spawn('dbus-daemon', options, { env, stdio: ['ignore', 'pipe', 'ignore'] });
  const [address] = await once(bus.stdout, 'data', { signal: AbortSignal.timeout(5000) });
  return { bus, address: String(address).trim() };
}

/** Ends a process and settles when it is gone. */
export async function stop(daemon: ChildProcess | undefined): Promise<void> {
  if (daemon?.kill()) await once(daemon, 'exit');
}
