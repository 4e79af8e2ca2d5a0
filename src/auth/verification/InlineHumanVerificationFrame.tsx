import { useEffect, useMemo, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';

import { apiRequest } from '../../core/api';
import { systemClock } from '../../platform/clock';
import { WebFrame } from '../../platform/webFrame';
import { LOCKED_WEB_FRAME, type WebFrameHandle } from '../../platform/webFrameProps';
import { paletteStyles } from '../../ui/appearance/paletteStyles';
import { socialTokens, socialTypography } from '../../ui/tokens';
import { Button } from '../../ui/widgets';
import {
  NEW_ATTEMPT,
  startVerificationAttempt,
  type AttemptView,
  type VerificationAttempt,
} from './verificationAttempt';
import { resolveAndroidHumanVerificationRequest } from './verificationRequest';
import { findVerificationSolver } from './verificationSolver';

export interface InlineHumanVerificationFrameProps {
  visible: boolean;
  verificationUrl: string;
  bridgeOrigin: string;
  /** A notice for the gate, as JSON text, with the address of the page it stands for. */
  onBridgeMessage: (notice: string, sourceUrl: string) => void;
}

export function InlineHumanVerificationFrame({
