export const PLAYER_KIT_VERSION = '2.39.0';

/** Where the video service keeps its web player. */
export const PLAYER_KIT_BASE = `https://g.alicdn.com/apsara-media-box/imp-web-player/${PLAYER_KIT_VERSION}`;
