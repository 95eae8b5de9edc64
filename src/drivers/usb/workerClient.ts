import { type ChildProcess, fork } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import type { UsbDeviceRecord } from './deviceRecord';
import { LabelsUnderWay, type LabelUnderWay } from './labelsUnderWay';
import {
  DeviceFailure,
  ENUMERATION_ID,
  type UsbAction,
  type UsbArguments,
  type UsbResult,
  type UsbWorkerReply,
  type UsbWorkerRequest,
} from './protocol';

const STOP_TIMEOUT_MS = 3000;

/** What happens to worker processes, in words for the log. */
export class WorkerFailure extends Error {}

interface PendingCall {
  readonly request: UsbWorkerRequest;
  /** What is written when it is a label. */
  readonly label: LabelUnderWay | null;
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
  /** In the order in which the worker serves them: the first is under way. */
  private readonly pending = new Map<string, PendingCall>();
  /** Resolves when a worker that was stopped lets go of the device. */
  private ending: Promise<void> | null = null;
  private closed = false;
  /** The device still expects the rest of this label. */
  private cutLabel: LabelUnderWay | null;
  /** Resolves when no call is left that must not be cut off; null when there is none. */
  undisturbed: Promise<void> | null = null;

  constructor(
    private readonly deviceId: string,
    private readonly events: WorkerEvents,
    private readonly labels = new LabelsUnderWay(),
  ) {
    this.cutLabel = labels.get(deviceId);
  }

  async call<A extends UsbAction>(action: A, args: UsbArguments<A>): Promise<UsbResult<A>> {
    const id = randomUUID();
    const timeoutMs = this.timeoutMsForCall();
    const timer = setInterval(() => {
      // What waits behind an undisturbed call or for a new worker is not late.
      if (this.undisturbed || this.ending) return;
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
  stop(timeoutMs = STOP_TIMEOUT_MS): Promise<void> {
    this.ending ??= this.end(timeoutMs).finally(() => {
      this.ending = null;
    });
    return this.ending;
  }

  private async end(timeoutMs: number): Promise<void> {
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

  /** Fails the pending calls at once, then stops the worker for good. */
  async stopGracefully(timeoutMs?: number): Promise<void> {
    await this.undisturbed;
    this.closed = true;
    this.failPending(this.shuttingDown);
    await this.stop(timeoutMs);
  }

  private timeoutMsForCall(): number {
    const starting = Date.now() - USBProcessMain.processStartTs < USBProcessMain.STARTUP_GRACE_MS;
    return this.deviceId === ENUMERATION_ID && starting
      ? USBProcessMain.STARTUP_TIMEOUT_MS
      : USBProcessMain.STEADY_STATE_TIMEOUT_MS;
  }

  private get shuttingDown(): string {
    return `USB worker for device ${this.deviceId} is shutting down`;
  }

  private async send<T>(request: UsbWorkerRequest): Promise<T> {
    // One that crashed may still hold the device, too.
    if (this.proc && !this.proc.connected) this.stop();
    if (this.ending) await this.ending;
    if (this.closed) throw new WorkerFailure(this.shuttingDown);
    if (!this.proc?.connected) this.proc = this.startWorker();
    this.endCutLabel(request);
    return this.post(request);
  }

  private post<T>(request: UsbWorkerRequest): Promise<T> {
    return new Promise<T>((resolve, reject) => {
      const label = labelOf(request);
      this.pending.set(request.id, { request, label, resolve: resolve as (result: unknown) => void, reject });
      this.noteLabel();
      this.proc!.send(request, (error) => {
        if (error && this.pending.delete(request.id)) reject(error);
      });
    });
  }

  private endCutLabel({ args }: UsbWorkerRequest): void {
    const label = this.cutLabel;
    if (!label) return;
    this.cutLabel = null;
    const { length, options } = label;
    // It has another address when it was plugged in again.
    const device = args[0] as UsbDeviceRecord;
    const { filler, end = '' } = options.rest!;
    const rest = Buffer.concat([Buffer.alloc(length, filler, 'latin1'), Buffer.from(end, 'latin1')]);
    this.post({ id: randomUUID(), action: 'write', args: [device, rest, options] }).catch((error: Error) => {
      this.cutLabel ??= label;
      console.warn(`USB worker for device ${this.deviceId} could not end a label: ${error.message}`);
    });
  }

  /** The label that the device has a part of. */
  private labelUnderWay(): LabelUnderWay | null {
    const [first] = this.pending.values();
    return first?.label ?? null;
  }

  /** Keeps for the next start what the device would expect then. */
  private noteLabel(): void {
    const next = [...this.pending.values()].find(({ label }) => label);
    this.labels.set(this.deviceId, next?.label ?? this.cutLabel);
  }

  private startWorker(): ChildProcess {
    // Pictures cross ten to thirty times faster as bytes than in JSON.
    const proc = fork(USBProcessMain.program, [this.deviceId, ''], {
      execArgv: [],
      serialization: 'advanced',
      silent: true,
    });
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

  private settle({ id, result, error, fault = 'other' }: UsbWorkerReply): void {
    const call = this.pending.get(id);
    if (!call) return;
    this.pending.delete(id);
    this.events.onSettled();
    if (fault === 'cutOff') this.cutLabel = call.label ?? this.cutLabel;
    this.noteLabel();
    if (error != null) call.reject(new DeviceFailure(error, fault));
    else call.resolve(result);
  }

  /** An old worker may end after its successor has begun. */
  private failPendingOf(proc: ChildProcess, reason: string): void {
    if (this.proc !== proc) return;
    this.cutLabel = this.labelUnderWay() ?? this.cutLabel;
    this.failPending(reason);
  }

  private failPending(reason: string): void {
    for (const call of this.pending.values()) call.reject(new WorkerFailure(reason));
    this.pending.clear();
  }
}

const labelOf = ({ action, args }: UsbWorkerRequest): LabelUnderWay | null => {
  const [, bytes, options] = args as UsbArguments<'write'>;
  return action === 'write' && options?.rest ? { length: bytes.length, options } : null;
};
