import { parentPort, workerData } from 'node:worker_threads';
import { designFault } from './designFault';

// Looks at one design beside the main process, and then ends with all the memory that this took.

parentPort!.postMessage(await designFault(workerData));
