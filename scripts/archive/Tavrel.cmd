@"%~dp0node.exe" "%~dp0app\main\main.js" %*
