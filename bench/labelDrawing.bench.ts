/*
 * Runs labelDrawing.ts from bench/page in the browser and waits for its end.
 */
import { runInPage } from './browser';

await runInPage('labelDrawing.ts');
