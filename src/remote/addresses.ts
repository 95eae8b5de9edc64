// Where other programs send their commands, and hear what becomes of them.

/** Takes print commands by HTTP. */
export const PrintPath = '/api/v1/print';

/** The first level of the MQTT topics that this program knows. */
export const TopicRoot = '$TV';
/** Takes print links. */
export const UrlTopic = `${TopicRoot}/url`;
/** Tells what becomes of commands. */
export const StatusTopic = `${TopicRoot}/status`;
