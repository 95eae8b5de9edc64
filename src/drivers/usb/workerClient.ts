import { type ChildProcess, fork } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import {
  ENUMERATION_ID,
  type UsbAction,
  type UsbArguments,
  type UsbResult,
  type UsbWorkerReply,
  type UsbWorkerRequest,
} from './protocol';

const STOP_TIMEOUT_MS = 3000;

interface PendingCall {
  resolve(result: unknown): void;
  reject(error: Error): void;
}

interface WorkerEvents {
  /** A call got no answer in time. It goes on waiting. */
  onTimeout(): void;
  /** The worker answered any call. */
  onSettled(): void;
}

/** The main process's side of one worker process, which starts with the first call and again after its end. */
export class USBProcessMain {
  static readonly STARTUP_TIMEOUT_MS = 10_000;
  static readonly STEADY_STATE_TIMEOUT_MS = 5000;
  static readonly STARTUP_GRACE_MS = 60_000;
  static readonly processStartTs = Date.now();
  /** Lies beside the built main program. */
  static program = join(import.meta.dirname, 'usbWorker.js');

  private proc: ChildProcess | null = null;
  private readonly pending = new Map<string, PendingCall>();
  /** Resolves when no call is left that must not be cut off; null when there is none. */
  undisturbed: Promise<void> | null = null;

  constructor(
    private readonly deviceId: string,
    private readonly events: WorkerEvents,
  ) {}

  async call<A extends UsbAction>(action: A, args: UsbArguments<A>): Promise<UsbResult<A>> {
    const id = randomUUID();
    const timeoutMs = this.timeoutMsForCall();
    const timer = setInterval(() => {
      // What waits behind an undisturbed call is not late.
      if (this.undisturbed) return;
      clearInterval(timer);
      console.warn(
        `USB action "${action}" for device ${this.deviceId} timed out after ${timeoutMs}ms - waiting for user decision`,
      );
      this.events.onTimeout();
    }, timeoutMs);
    try {
      return await this.send({ id, action, args });
    } finally {
      clearInterval(timer);
    }
  }

  /** However long this call takes, it is not late. */
  callUndisturbed<A extends UsbAction>(action: A, args: UsbArguments<A>): Promise<UsbResult<A>> {
    const result = this.send<UsbResult<A>>({ id: randomUUID(), action, args });
    const ended = Promise.allSettled([result, this.undisturbed]).then(() => {
      if (this.undisturbed === ended) this.undisturbed = null;
    });
    this.undisturbed = ended;
    return result;
  }

  /** Resolves when the worker is gone, by force where it must be. Its pending calls fail then. */
  async stop(timeoutMs = STOP_TIMEOUT_MS): Promise<void> {
    const { proc } = this;
    if (!proc || proc.exitCode !== null || proc.signalCode !== null) return;
    const gone = new Promise((resolve) => proc.once('exit', resolve));
    const name = `USB worker for device ${this.deviceId} (pid ${proc.pid})`;
    console.info(`Sending SIGTERM to ${name}`);
    proc.kill('SIGTERM');
    const timer = setTimeout(() => {
      console.warn(`${name} did not exit after ${timeoutMs}ms -- sending SIGKILL`);
      proc.kill('SIGKILL');
    }, timeoutMs);
    await gone;
    clearTimeout(timer);
  }

  /** Fails the pending calls at once, then stops the worker. */
  async stopGracefully(timeoutMs?: number): Promise<void> {
    await this.undisturbed;
    this.failPending(`USB worker for device ${this.deviceId} is shutting down`);
    await this.stop(timeoutMs);
  }

  private timeoutMsForCall(): number {
    const starting = Date.now() - USBProcessMain.processStartTs < USBProcessMain.STARTUP_GRACE_MS;
    return this.deviceId === ENUMERATION_ID && starting
      ? USBProcessMain.STARTUP_TIMEOUT_MS
      : USBProcessMain.STEADY_STATE_TIMEOUT_MS;
  }

  private send<T>(request: UsbWorkerRequest): Promise<T> {
    return new Promise<T>((resolve, reject) => {
      this.pending.set(request.id, { resolve: resolve as (result: unknown) => void, reject });
      this.worker().send(request, (error) => {
        if (error && this.pending.delete(request.id)) reject(error);
      });
    });
  }

  private worker(): ChildProcess {
    if (this.proc?.connected) return this.proc;
    // Pictures cross ten to thirty times faster as bytes than in JSON.
    const proc = fork(USBProcessMain.program, [this.deviceId, ''], {
      execArgv: [],
      serialization: 'advanced',
      silent: true,
    });
    this.proc = proc;
    const name = `USB Worker ${this.deviceId} (${proc.pid})`;
    console.info(`${name} started`);
    proc.stdout?.on('data', (text) => console.info(`${name} stdout: ${text}`));
    proc.stderr?.on('data', (text) => console.error(`${name} stderr: ${text}`));
    proc.on('message', (reply) => this.settle(reply as UsbWorkerReply));
    proc.on('exit', (code, signal) =>
      this.failPendingOf(proc, `USB process exited unexpectedly with code ${code} and signal ${signal}`),
    );
    proc.on('error', (error) => {
      console.error(`${name} encountered an error:`, error);
      this.failPendingOf(proc, `USB process has error: ${error.message}`);
    });
    return proc;
  }

  private settle({ id, result, error }: UsbWorkerReply): void {
    const call = this.pending.get(id);
    if (!call) return;
    this.pending.delete(id);
    this.events.onSettled();
    if (error != null) call.reject(new Error(error));
    else call.resolve(result);
  }

  /** An old worker may end after its successor has begun. */
  private failPendingOf(proc: ChildProcess, reason: string): void {
    if (this.proc === proc) this.failPending(reason);
  }

  private failPending(reason: string): void {
    for (const call of this.pending.values()) call.reject(new Error(reason));
    this.pending.clear();
  }
}
