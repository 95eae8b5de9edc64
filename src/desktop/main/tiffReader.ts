import { parentPort, workerData } from 'node:worker_threads';
import { pngOfTiff } from './tiff';

// Makes a PNG of one TIFF beside the main process: a file made to harm holds up nothing else.

parentPort!.postMessage(await pngOfTiff(Buffer.from(workerData)));
