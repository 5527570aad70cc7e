/*
 * Starts the application: the helpers that act on the whole page are set up first, and then `App`
 * is drawn.
 */
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { initDevConsole } from "./core/log/devConsole";
import { gatherStrayLetters } from "./messages/composer/strayLetters";
import { App } from "./shell/App";
import { lacksMenuGesture, raiseMenusByLongPress } from "./ui/longPress";
import { guardPresses } from "./ui/pressGuard";
import { leaveFocusToWriters } from "./ui/writersFocus";
import "./ui/styles/main.css";

void initDevConsole();
guardPresses();
leaveFocusToWriters();
gatherStrayLetters();
if (lacksMenuGesture()) raiseMenusByLongPress();

// The page must contain an element with the id `root`; without it `createRoot` throws.
createRoot(document.getElementById("root")!).render(
  <StrictMode>
    <App />
  </StrictMode>,
);
