/** Loads what finds faces, so that the first photo doesn't wait for it. */
export const prepareFacePhotos = async (): Promise<void> => {
  const { initializeModels } = await import('./face/models');
  // The first photo tries again, and says so.
  await initializeModels().catch(() => {});
};

/** What the camera saw becomes a portrait. Without a face it stays as it is. */
export const facePhoto = async (still: string): Promise<string> => {
  // Only who takes photos needs it.
  const { captureFace } = await import('./face/captureFace');
  const { processedImage, processingTimeMs, report, error } = await captureFace(still, {
    padding: 0.3,
    topPadding: 0.2,
    bottomPadding: 0.1,
    backgroundMode: 'transparent',
  });
  if (!processedImage) {
    console.info(`WebcamCapture: ${error} ${JSON.stringify(report.metadata)}`);
    return still;
  }
  console.info(`WebcamCapture: a face photo in ${processingTimeMs} ms ${JSON.stringify(report)}`);
  return processedImage;
};
