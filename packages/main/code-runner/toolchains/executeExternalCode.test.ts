import { existsSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { makeCertificate } from '../../../../test/support/certificates.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { startTlsServer } from '../../../../test/support/tlsServers.ts';
import { installToolchains, samplePrograms } from '../../../../test/support/toolchains.ts';
import { OutputRedaction } from '../outputRedaction.ts';
import { installedCommand } from '../programs/installedCommand.ts';
import { executeExternalCode } from './executeExternalCode.ts';
import { executionPlans } from './executionPlan.ts';
import { runStep } from './runStep.ts';
import { buildEnvironment } from './stepEnvironment.ts';

afterEach(() => void vi.unstubAllEnvs());

function useToolchains(): void {
  const folder = temporaryFolder();
  installToolchains(folder);
  vi.stubEnv('PATH', [folder, process.env.PATH].join(delimiter));
}

const credentials = {
  accessKeyId: 'ASIAIOSFODNN7EXAMPLE',
  secretAccessKey: 'wJalrXUtnFEMI/K7MDENG+bPxRfiCYEXAMPLEKEY',
  region: 'eu-west-1',
};
const execution = {
  credentials,
  timeout: 60_000,
  network: { AWS_ENDPOINT_URL: 'http://127.0.0.1:9', HTTPS_PROXY: 'http://proxy.test:8080' },
  signal: new AbortController().signal,
};

const run = (language: string, code: string, options: Partial<typeof execution> = {}) =>
  executeExternalCode({ ...execution, language, code, ...options });

describe.skipIf(process.platform === 'win32')('with its toolchain', () => {
  test.each([
    ['go', 'go build -mod=mod -o runner .'],
    ['rust', 'cargo build --quiet'],
    [
      'java',
      'mvn -q -Dstyle.color=never -DskipTests package dependency:copy-dependencies -DincludeScope=runtime',
    ],
    ['csharp', 'dotnet build OndrithCorvaneRunner.csproj --nologo --output out'],
  ] as const)('%s is built without anything of AWS, and runs with the keys', async (language, build) => {
    useToolchains();
    vi.stubEnv('AWS_PROFILE', 'somebody-else');
    expect(await run(language, samplePrograms[language])).toEqual({
      success: true,
      output: `${build}\neu-west-1 true ***REDACTED***`,
      executionTime: expect.any(Number),
    });
  });

  test.each([
    ['', { success: true, output: 'Code executed successfully (no output)' }],
    ['cat file-to-upload', { success: true, output: 'Sample upload content from Corvane sandbox.' }],
    ['echo; echo one; echo "  two  "; echo', { success: true, output: 'one\n  two' }],
    ['echo "no such bucket" >&2; exit 1', { success: false, error: 'no such bucket\n' }],
    ['exit 3', { success: false, error: '.NET 8 SDK exited with code 3' }],
    // Only whole keys are hidden, but wherever they are cut.
    [
      'printf wJalrXUtnFEMI/K7MD; sleep 0.1; echo ENG+bPxRfiCYEXAMPLEKEY; echo asiaiosfodnn7example',
      { success: true, output: '***REDACTED***\nasiaiosfodnn7example' },
    ],
  ])('case %#: tells how it has ended', async (code, expected) => {
    useToolchains();
    expect(await run('csharp', `//sh ${code}`)).toEqual({ executionTime: expect.any(Number), ...expected });
  });

  test('a Java program trusts the certificates that are added', async () => {
    useToolchains();
    const company = makeCertificate({ name: 'Company CA', ca: true });
    const ofServer = makeCertificate({ name: 'server', hosts: ['localhost'], issuer: company });
    await using server = await startTlsServer(ofServer);
    const bundle = join(temporaryFolder(), 'certificates.pem');
    writeFileSync(bundle, `${ofServer.cert}\n${company.cert}`);
    const program = `public class Get {
      public static void main(String[] args) throws Exception {
        System.out.print(new String(new java.net.URL("https://localhost:${server.port}").openStream().readAllBytes()));
      }
    }
    //sh [ -s trusted.jks ] && echo ok`;
    const network = { ...execution.network, AWS_CA_BUNDLE: bundle };
    expect(await run('java', program, { network })).toMatchObject({ success: true, output: 'ok' });
  });

  test('a build that fails says why, and nothing runs', async () => {
    useToolchains();
    const { success, error } = await run('java', 'class Example { oops }\n//sh exit 1');
    expect([success, error]).toEqual([false, expect.not.stringContaining('was not found')]);
  });

  test.each([
    ['go', 'Go 1.22+ toolchain was not found. Install it and reopen Corvane.'],
    ['java', 'Java 17+ JDK and Maven was not found. Install it and reopen Corvane.'],
  ])('says that %s is missing', async (language, error) => {
    vi.stubEnv('PATH', '/nowhere');
    expect(await run(language, '')).toMatchObject({ success: false, error });
  });

  test('a run ends in time, and leaves no process and no folder', async () => {
    useToolchains();
    expect(await run('csharp', '', { timeout: 0 })).toMatchObject({
      error: '.NET 8 SDK execution timed out',
    });
    expect(await run('csharp', '//sh while :; do :; done', { timeout: 1000 })).toMatchObject({
      success: false,
      error: expect.stringMatching(/^\.NET 8 SDK execution timed out/),
    });
    const { output } = await run('csharp', '//sh setsid sleep 60 & echo $!; pwd');
    const [child, folder] = output!.split('\n');
    expect(folder).toContain('mirelo-csharp-');
    expect([existsSync(`/proc/${child}/exe`), existsSync(folder!)]).toEqual([false, false]);

    const signal = AbortSignal.abort(new Error('Stopped because you signed out.'));
    expect(await run('csharp', '', { signal })).toMatchObject({ error: 'Stopped because you signed out.' });
  });
});

test('a Java source lies where its public class belongs', () => {
  const files = (code: string) => Object.keys(executionPlans.java!(code).files);
  expect(files('import a.b;\npublic  class\n$List_1{ }')).toContain(
    join('src', 'main', 'java', '$List_1.java'),
  );
  expect(files('class Other { }')).toContain(join('src', 'main', 'java', 'Example.java'));
});

test('nothing but the programs of the plans is started', async () => {
  const redaction = new OutputRedaction(credentials);
  const call = { env: {}, timeLimit: 1000 };
  for (const program of ['sh', '/bin/go', './other', '../runner', 'go\n'])
    expect(await runStep({ program, args: [] }, redaction, call)).toMatchObject({ code: 'EPERM' });
});

test('Windows gets what its programs need', () => {
  const env = {
    PATH: 'C:\\tools',
    SystemRoot: 'C:\\Windows',
    WINDIR: 'C:\\Windows',
    RUSTUP_HOME: 'D:\\rustup',
    A: 'b',
  };
  const folder = 'C:\\Temp\\mirelo-go-1';
  expect(buildEnvironment(execution, folder, env)).toEqual({
    PATH: 'C:\\tools',
    ...Object.fromEntries(
      ['HOME', 'USERPROFILE', 'TMPDIR', 'TEMP', 'TMP', 'LOCALAPPDATA'].map((name) => [name, folder]),
    ),
    SystemRoot: 'C:\\Windows',
    WINDIR: 'C:\\Windows',
    RUSTUP_HOME: 'D:\\rustup',
    DOTNET_CLI_TELEMETRY_OPTOUT: '1',
    DOTNET_NOLOGO: '1',
    CARGO_TERM_COLOR: 'never',
    HTTPS_PROXY: 'http://proxy.test:8080',
  });
  const options = { platform: 'win32', path: '' } as const;
  expect(installedCommand('go', ['build'], options)).toEqual({ program: 'go', args: ['build'] });
  expect(installedCommand('mvn', ['-q'], options)).toBeUndefined();
});
