import { createHash } from 'node:crypto';
import { appendFileSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createRequire, Module } from 'node:module';
import { join } from 'node:path';

// Takes the place of the USB library inside the worker processes of a test run, which loads this file into them:
//   NODE_OPTIONS="--import=.../simulatedLibrary.mjs" SIMULATED_USB=folder
// The worker itself is the real one and knows nothing of it. Each file SERIAL.json of the folder is one attached
// device, as simulatedUsb.ts describes it; what is written to the device is appended to SERIAL.written.

const folder = process.env.SIMULATED_USB;

const LOOK_MS = 10;
const parent = process.ppid;
const BULK = 2;

const devices = new Map();

const attached = () =>
  readdirSync(folder)
    .filter((name) => name.endsWith('.json'))
    .sort();

const getDeviceList = () =>
  attached().map((name) => {
    const known = devices.get(name);
    const device = known?.isInPlace ? known : new Device(name);
    devices.set(name, device);
    return device;
  });

class Device {
  busNumber = 1;
  interfaces;

  constructor(name) {
    this.name = name;
    const { vid, pid, port = 1 } = this.settings();
    this.portNumbers = [port];
    // The same in every process.
    this.deviceAddress = createHash('md5')
      .update(name + port)
      .digest()
      .readUInt16LE();
    this.deviceDescriptor = {
      idVendor: vid,
      idProduct: pid,
      iManufacturer: 1,
      iProduct: 2,
      iSerialNumber: 3,
    };
  }

  /** Whether it is still in the socket where it was found. */
  get isInPlace() {
    return this.portNumbers[0] === (this.settings()?.port ?? 1);
  }

  /** The device as the test wants it now; null when it is unplugged. */
  settings() {
    try {
      return JSON.parse(readFileSync(join(folder, this.name), 'utf8'));
    } catch {
      return null;
    }
  }

  /** Blocks the whole process as a driver can, so that not even a polite end reaches it. */
  freeze() {
    process.on('SIGTERM', () => {});
    writeFileSync(this.fileNamed('frozen'), '');
    const clock = new Int32Array(new SharedArrayBuffer(4));
    while (this.settings()?.state === 'frozen') {
      Atomics.wait(clock, 0, 0, LOOK_MS);
      // The test itself was ended.
      if (process.ppid !== parent) process.exit();
    }
  }

  fileNamed(extension) {
    return join(folder, this.name.replace(/json$/, extension));
  }

  open() {
    const settings = this.settings();
    if (!settings) throw new Error('LIBUSB_ERROR_NO_DEVICE');
    if (settings.state === 'forbidden') throw new Error('LIBUSB_ERROR_ACCESS');
    this.interfaces = Array.from({ length: settings.interfaces ?? 1 }, (_, id) => new Interface(this, id));
  }

  close() {
    this.interfaces = undefined;
  }

  setAutoDetachKernelDriver() {}

  getStringDescriptor(index, callback) {
    const { manufacturer = '', product = '', serial = '' } = this.settings() ?? {};
    setImmediate(callback, undefined, [manufacturer, product, serial][index - 1]);
  }

  interface(id) {
    return this.interfaces[id];
  }
}

class Interface {
  claimed = false;
  lost = false;

  constructor(device, id) {
    this.device = device;
    this.interfaceNumber = id;
    this.descriptor = { bInterfaceNumber: id, bInterfaceClass: 7 };
    this.endpoints = [new Endpoint(this, device, 'out'), new Endpoint(this, device, 'in')];
  }

  claim() {
    if (this.device.settings()?.state === 'taken') throw new Error('LIBUSB_ERROR_BUSY');
    this.claimed = true;
  }

  async releaseAsync() {
    this.claimed = false;
  }
}

/** What a device still has to send, by device and interface. */
const answers = new Map();

/** The endpoints that stalled and were not cleared since; opening the device anew doesn't help them. */
const halted = new Set();

class Endpoint {
  transferType = BULK;
  timeout = 0;

  constructor(owner, device, direction) {
    this.owner = owner;
    this.device = device;
    this.direction = direction;
    this.key = `${device.name} ${owner.interfaceNumber}`;
  }

  clearHalt(callback) {
    halted.delete(this.key + this.direction);
    setImmediate(callback);
  }

  /** Begins once the device neither hangs nor lacks what is asked of it. */
  transfer(bytes, callback, since) {
    if (!this.owner.claimed) throw new Error('LIBUSB_ERROR_IO');
    const settings = this.device.settings();
    const begun = since ?? Date.now();
    const fail = (reason) => setImmediate(callback, new Error(`LIBUSB_TRANSFER_${reason}`), Buffer.alloc(0));
    const later = () => setTimeout(() => this.transfer(bytes, callback, begun), LOOK_MS);
    // Who had it open before it was unplugged must open it again.
    this.owner.lost ||= !settings;
    // The library refuses to begin a transfer then, and ends one that has begun.
    if (this.owner.lost && since === undefined)
      return setImmediate(callback, new Error('LIBUSB_ERROR_NO_DEVICE'), Buffer.alloc(0));
    if (this.owner.lost) return fail('NO_DEVICE');
    if (settings.state === 'frozen') this.device.freeze();
    if (settings.state === 'hanging') return later();
    if (settings.state === 'stalled') halted.add(this.key + this.direction);
    if (halted.has(this.key + this.direction)) return fail('STALL');

    if (this.direction === 'out') {
      if (bytes.length > settings.room) {
        this.keep(bytes.subarray(0, settings.room));
        return this.transferRest(bytes.subarray(settings.room), callback, begun);
      }
      const answer = settings.answers?.[bytes.toString('latin1')];
      if (answer !== undefined) answers.set(this.key, (answers.get(this.key) ?? '') + answer);
      this.keep(bytes);
      return setImmediate(callback, undefined, bytes.length);
    }
    const answer = answers.get(this.key);
    if (answer) {
      answers.delete(this.key);
      return setImmediate(callback, undefined, Buffer.from(answer, 'latin1'));
    }
    return this.timeout && Date.now() - begun >= this.timeout ? fail('TIMED_OUT') : later();
  }

  /** Once the device has room again. */
  transferRest(bytes, callback, begun) {
    if (this.device.settings()?.room === undefined) return this.transfer(bytes, callback, begun);
    setTimeout(() => this.transferRest(bytes, callback, begun), LOOK_MS);
  }

  /** One line for each transfer: the interface, a blank, the bytes. */
  keep(bytes) {
    const line = `${this.owner.interfaceNumber} ${bytes.toString('base64')}\n`;
    appendFileSync(this.device.fileNamed('written'), line);
  }
}

if (folder && process.argv[1]?.endsWith('usbWorker.js')) {
  const { cache, resolve } = createRequire(import.meta.url);
  const library = new Module(resolve('usb'));
  Object.assign(library, { filename: library.id, paths: [], loaded: true, exports: { getDeviceList } });
  cache[library.id] = library;
}
