// Test files share a browser: what one of them kept for the next window, such as the places of panes, is not for others.
localStorage.clear();
